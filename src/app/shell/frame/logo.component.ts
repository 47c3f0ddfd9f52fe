import { Component } from '@angular/core';

/** The app's sign, which shows without a connection too. */
@Component({
  selector: 'app-logo',
  templateUrl: '../../../../public/logo.svg',
  host: { 'aria-hidden': 'true' },
})
export class LogoComponent {}
