import { Component } from '@angular/core';

/** The app's busy sign. */
@Component({
  selector: 'app-tractor',
  templateUrl: './tractor.svg',
  styleUrl: './tractor.component.css',
  host: { 'aria-hidden': 'true' },
})
export class TractorComponent {}
