import { Component, input, output } from '@angular/core';

/** A switch with its label; the owner decides whether a change is taken over. */
@Component({
  selector: 'app-toggle',
  templateUrl: './toggle.component.html',
  styleUrl: './toggle.component.css',
})
export class ToggleComponent {
  readonly checked = input.required<boolean>();
  readonly text = input.required<string>();
  readonly changed = output<boolean>();
}
