import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { LoginService } from '../../core/session/login-service';

export type SopMode = 'overview' | 'view' | 'edit';

/** The work instructions: what their page shows. What is in them knows `SopLibrary`. */
@Injectable({ providedIn: 'root' })
export class SopService {
  private readonly login = inject(LoginService);
  /** A login that is only renewed, after an interruption or by another window, has the same one. */
  private readonly owner = computed(() => this.login.getOwner());
  /** What somebody else has opened, or on another farm, is closed. */
  private readonly shown = linkedSignal<string, { mode: SopMode; id?: string }>({
    source: this.owner,
    computation: () => ({ mode: 'overview' }),
  });
  /** "view" while somebody follows one of them. */
  readonly current = (): SopMode => this.shown().mode;
  readonly current_id = (): string | undefined => this.shown().id;
  /** The step of the guided walk through the reader: -1 begins it, and at -10 there is none. */
  readonly help_state = signal(-10);

  /** The page goes to the list with any other word. */
  navigate(mode: string, id?: string): void {
    const isOne = (mode === 'view' || mode === 'edit') && id;
    this.shown.set(isOne ? { mode, id } : { mode: 'overview' });
  }

  open(id: string): void {
    this.navigate('view', id);
  }

  edit(id: string): void {
    this.navigate('edit', id);
  }

  isEdited(id: string): boolean {
    return this.current() === 'edit' && this.current_id() === id;
  }
}
