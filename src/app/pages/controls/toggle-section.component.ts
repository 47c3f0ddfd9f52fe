import { Component, signal } from '@angular/core';
import { colors } from '../../controls/toggle/colors';
import { OvCheckboxComponent } from '../../controls/toggle/ov-checkbox.component';
import { OvRadiobuttonComponent } from '../../controls/toggle/ov-radiobutton.component';

@Component({
  selector: 'app-toggle-section',
  imports: [OvCheckboxComponent, OvRadiobuttonComponent],
  template: `
    <h2>Check boxes and radio buttons</h2>
    <app-ov-checkbox label="username" />
    <app-ov-checkbox label="username" state="1" icon="user" />
    <app-ov-checkbox label="server_port_blocked" [state]="true" />
    <app-ov-checkbox label="username" [active]="false" />
    <app-ov-checkbox label="username" [active]="false" [state]="1" color="violet" />
    <app-ov-checkbox label="username" [active]="false" [state]="1" [isPlain]="true" />
    @for (choice of ['Morning', 'Evening']; track choice) {
      <app-ov-radiobutton
        [special_label]="choice"
        [state]="chosen() === choice"
        (output)="chosen.set(choice)"
      />
    }
    <app-ov-radiobutton
      special_label="A single one"
      [state]="single()"
      (output)="single.set($event.state)"
    />
    <app-ov-radiobutton label="username" special_label="4" [active]="false" [state]="true" />
    <div class="colors">
      @for (color of colors; track color) {
        <app-ov-checkbox [state]="true" [color]="color" [name]="color" />
      }
    </div>
  `,
  styleUrl: './section.css',
  styles: `
    .colors {
      display: flex;
      flex-wrap: wrap;
    }
  `,
})
export class ToggleSectionComponent {
  protected readonly colors = Object.keys(colors);
  protected readonly single = signal(false);
  protected readonly chosen = signal('Morning');
}
