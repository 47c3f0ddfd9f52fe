import { Component, computed, inject, input } from '@angular/core';
import { Config } from '../../core/app/config';
import { lasting } from '../../core/app/lasting';
import { Converters } from '../../core/format/converters';
import type { LabelText } from '../../core/format/label-keys';
import { LabelPipe } from '../../core/format/label.pipe';
import { addresseeName, addresseeOf } from '../../core/store/addressee';
import { DevicesService } from '../../core/store/devices-service';
import { shortInterruption, type Question } from '../../core/transport/asked';
import { missingServers } from '../../core/transport/missing-server';
import type { CommandMessage } from '../../core/transport/protocol';
import { WsHandler } from '../../core/transport/ws-handler';
import { isSet } from '../../core/values';
import type { IconName } from '../icon/icons';
import { WaitingRowsComponent } from '../waiting/waiting-rows.component';
import { EmptyComponent } from './empty.component';
import { refusalReason } from './refusal';
import { StateComponent } from './state.component';

interface Words {
  icon: IconName;
  what: LabelText;
  why: LabelText;
  /** The app tries by itself as soon as there is a chance. */
  triesItself?: boolean;
}

/**
 * Stands before what a page asks for, `<app-no-answer [to]="days" />`: grey rows until the answer is
 * there, or who refused or does not answer. An old answer stays, and its age is told above it. What a
 * page has of its own for the wait is the content.
 */
@Component({
  selector: 'app-no-answer',
  imports: [EmptyComponent, LabelPipe, StateComponent, WaitingRowsComponent],
  template: `
    @let words = this.words();
    @if (to().hasData()) {
      @let asOf = to().asOf();
      @if (asOf || words) {
        <p role="status">
          @if (asOf) {
            <app-state [asOf]="asOf" />
          }
          @if (words) {
            <span>{{ words.what | label }}</span>
            @if (!words.triesItself) {
              <button type="button" class="button quiet" (click)="to().again()">
                {{ 'try_again' | label }}
              </button>
            }
          }
        </p>
      }
    } @else if (words) {
      <app-empty
        role="status"
        [class.early]="to().isWaiting()"
        [icon]="words.icon"
        [missing]="words.what"
        [why]="words.why"
      >
        @if (!words.triesItself) {
          <button type="button" class="button" (click)="to().again()">
            {{ 'try_again' | label }}
          </button>
        }
      </app-empty>
    } @else if (to().isWaiting()) {
      <ng-content><app-waiting-rows [rows]="rows()" /></ng-content>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    /* An answer that is there needs no room for this. */
    :host(:empty) {
      display: none;
    }
    p {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--space-4) var(--space-12);
      margin-bottom: var(--space-8);
    }
    app-state {
      margin: 0;
    }
    .quiet {
      padding-inline: 0;
    }
    /* The farm server may answer in place of a machine that is switched off, and quickly. */
    .early {
      animation: appear var(--slow) 500ms backwards;
    }
    @keyframes appear {
      from {
        opacity: 0;
      }
    }
  `,
})
export class NoAnswerComponent {
  readonly to = input.required<Question>();
  /** As many grey rows as there will probably be. */
  readonly rows = input(5);

  private readonly converters = inject(Converters);
  private readonly config = inject(Config);
  private readonly devices = inject(DevicesService);
  private readonly wsHandler = inject(WsHandler);

  /** Of several machines some have answered: what is on show looks whole, and is not. */
  private readonly isPart = lasting(
    () => this.to().hasData() && this.to().isWaiting(),
    shortInterruption,
  );

  protected readonly words = computed((): Words | undefined => {
    const failure = this.to().failure();
    const messages = this.to().messages();
    const missing = this.isPart() ? messages.find((message) => this.isOff(message)) : undefined;
    const message = failure?.message ?? missing ?? messages[0];
    const name = addresseeName(message, this.devices, (key) => this.converters.getLabel(key));

    const isDemo = isSet(this.config.is_demo_version());
    if (failure?.state === 'refused' && !isDemo) {
      return { icon: 'error', what: ['refused_by', name], why: refusalReason(failure.word ?? '') };
    }
    const server = this.wsHandler.getSilentServer();
    if (failure && server) {
      const { what, advice } = missingServers[server];
      return { icon: 'unlinked', what, why: advice, triesItself: true };
    }
    if (failure && isDemo) {
      const what = 'demo_without_data';
      return { icon: 'info', what, why: 'demo_without_data_why', triesItself: true };
    }
    // Nobody needs to wait for what will hardly come.
    if (message && this.isOff(message) && (failure || missing || !this.to().hasData())) {
      const what = ['machine_offline', name] as const;
      return { icon: 'offline', what, why: 'machine_offline_why', triesItself: true };
    }
    return failure && { icon: 'unlinked', what: ['not_answered', name], why: 'not_answered_why' };
  });

  private isOff(message: CommandMessage): boolean {
    return addresseeOf(message, this.devices)?.last_state === 'OFFLINE';
  }
}
