import { faBan, faMobileScreen } from '@fortawesome/free-solid-svg-icons';
import { Component, computed, inject } from '@angular/core';
import { generationOf } from '../../areas/curves/generations';
import { getEquipment } from '../../areas/feeders/feeder-commands';
import { IconComponent } from '../../controls/icon/icon.component';
import { NoAnswerComponent } from '../../controls/state/no-answer.component';
import { CanDeactiveService } from '../../core/editing/can-deactive-service';
import { Config } from '../../core/app/config';
import { Converters } from '../../core/format/converters';
import type { LabelText } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { injectAwaited } from '../../core/transport/asked';
import { PageComponent } from '../../shell/frame/page.component';
import { HelpService } from '../../shell/help/help-service';
import { injectMachines } from '../../widgets/machines/machine-choice';
import { MachineChoiceComponent } from '../../widgets/machines/machine-choice.component';
import { feeders } from '../../widgets/machines/machine-kinds';
import { FeedingGroupsComponent } from './feeding-groups.component';

/** What the calves of each feeding group get at which age, for one feeder at a time. */
@Component({
  selector: 'app-calf-feedingcurves',
  imports: [
    FeedingGroupsComponent,
    IconComponent,
    LabelPipe,
    MachineChoiceComponent,
    NoAnswerComponent,
    PageComponent,
  ],
  template: `
    <app-page label="feeding_groups" icon="feedingcurves">
      <app-machine-choice [of]="machines" />
      @if (feeder(); as feeder) {
        @if (reason(); as reason) {
          <p class="note" role="status"><app-icon name="info" />{{ reason | label }}</p>
        } @else if (!feeder.equipment) {
          <app-no-answer [to]="equipment" />
        } @else {
          @if (config.isMobile()) {
            <p class="note warn">
              <app-icon [name]="icons.ban" /><app-icon [name]="icons.phone" />
              {{ 'ban-mobile-screen' | label }}
            </p>
          }
          <app-feeding-groups [feeder]="feeder" />
        }
      }
    </app-page>
  `,
})
export class CalfFeedingcurvesComponent {
  protected readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly leaving = inject(CanDeactiveService);
  protected readonly icons = { ban: faBan, phone: faMobileScreen };

  protected readonly machines = injectMachines(feeders);
  /** One that falls silent takes nobody's entries along. */
  protected readonly feeder = computed(() => {
    const feeder = this.machines.machine();
    return this.machines.connected() ?? (this.leaving.hasChange() ? feeder : undefined);
  });
  /** Feeders tell it when they come online. */
  protected readonly equipment = injectAwaited(
    () => this.feeder()?.equipment !== undefined,
    () => {
      const feeder = this.feeder();
      return feeder?.api && feeder.feeder ? getEquipment(feeder) : undefined;
    },
  );
  /** Why there are no curves. */
  protected readonly reason = computed((): LabelText | undefined => {
    const { api, feeder, equipment, packet_version } = this.feeder() ?? {};
    if (!generationOf({ packet_version })) {
      return ['function_available_until', this.converters.getLabel('dv_'), '1.5.0'];
    }
    const isUntold = !equipment && this.equipment.hasData();
    return api && feeder && !isUntold ? undefined : 'no_data';
  });

  constructor() {
    inject(HelpService).current_identifier = 'velmora-help-drovik-feeding-curves';
  }
}
