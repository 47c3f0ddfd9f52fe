import { Component, computed, inject, input, output, signal } from '@angular/core';
import { deleteFarm, deleteUser } from '../../areas/users/user-commands';
import { DialogButtonsComponent } from '../../controls/dialog/dialog-buttons.component';
import { TypedCodeComponent } from '../../controls/dialog/typed-code.component';
import { once } from '../../core/editing/once';
import type { SaveOutcome } from '../../core/editing/saving';
import { Converters } from '../../core/format/converters';
import { LabelPipe } from '../../core/format/label.pipe';
import { LoginService } from '../../core/session/login-service';
import { DataHandler } from '../../core/store/data-handler';
import { injectAsk, takeAnswer } from '../../core/transport/ask';
import { UserFailureComponent } from './user-failure.component';
import type { DeletionWish } from './user-wish';

/** Letters of the code that somebody types before he deletes this. */
const codeLengths = { delete_user: 0, delete_current_user: 5, delete_farm: 10 };

/** Milliseconds in which one reads that the own account is gone. */
const farewell = 3000;

/** Deletes an account, or the whole farm at the cloud. Whoever deletes his own is logged out. */
@Component({
  selector: 'app-user-deletion',
  imports: [DialogButtonsComponent, LabelPipe, TypedCodeComponent, UserFailureComponent],
  template: `
    @if (isGone()) {
      <h2 role="status">{{ 'account_deleted' | label: ('Velmora' | label) }}</h2>
    } @else {
      @let wish = this.wish();
      <h2>{{ 'confirm_delete' | label }}</h2>
      <p class="scroll">
        @if (wish.type === 'delete_farm') {
          <strong>{{ 'confirm_delete_farm' | label }}</strong>
        } @else {
          {{ 'delete_user' | label: wish.user_name }}
        }
      </p>
      @if (code(); as code) {
        <app-typed-code
          [text]="'confirm_with_input' | label: code : ('delete' | label)"
          [code]="code"
          [(isRight)]="isRight"
          (entered)="delete()"
        />
      }
      <app-user-failure [outcome]="outcome()" />
      <app-dialog-buttons
        ok="delete"
        wait="deleting"
        [destroys]="true"
        [blocked]="isBlocked()"
        (cancelled)="ended.emit()"
        (confirmed)="delete()"
      />
    }
  `,
  host: { class: 'dialog' },
})
export class UserDeletionComponent {
  readonly wish = input.required<DeletionWish>();
  readonly ended = output();

  private readonly ask = injectAsk();
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly login = inject(LoginService);

  protected readonly code = computed(() =>
    this.converters.createRandomString(codeLengths[this.wish().type], 'LOWERCASE'),
  );
  protected readonly isRight = signal(false);
  protected readonly isBlocked = computed(() => this.code() !== '' && !this.isRight());
  protected readonly outcome = signal<Partial<SaveOutcome> | undefined>(undefined);
  protected readonly isGone = signal(false);

  protected readonly delete = once(async () => {
    if (this.isBlocked()) return;
    const wish = this.wish();
    if (wish.type !== 'delete_farm' && !(await wish.isSame())) return this.ended.emit();
    const isOwn = wish.type === 'delete_farm' || wish.user_id === this.dataHandler.getUserId();
    const command = wish.type === 'delete_farm' ? deleteFarm() : deleteUser(wish.user_id);
    this.outcome.set(undefined);
    takeAnswer(await this.ask(command, { tellSilence: false }), this.outcome, (answer) => {
      // Somebody else was quicker, or the answer was lost.
      const isGone = !isOwn && wish.isGone();
      if (answer.state !== 'done' && !isGone) this.outcome.set(answer);
      else if (isOwn) this.leave();
      else this.ended.emit();
    });
  });

  /** Also when somebody closes the dialog before. */
  private leave(): void {
    if (this.isGone()) return;
    this.isGone.set(true);
    setTimeout(() => void this.login.logout().then(() => this.ended.emit()), farewell);
  }
}
