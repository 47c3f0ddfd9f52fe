import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';
import { SopLibrary } from '../../../areas/instructions/sop-library';
import { SopService } from '../../../areas/instructions/sop-service';
import { InputTwoWayDatabindingComponent } from '../../../controls/input/input-two-way-databinding.component';
import { IconComponent } from '../../../controls/icon/icon.component';
import { EmptyComponent } from '../../../controls/state/empty.component';
import { NoAnswerComponent } from '../../../controls/state/no-answer.component';
import { WaitingRowsComponent } from '../../../controls/waiting/waiting-rows.component';
import { lasting } from '../../../core/app/lasting';
import { LabelPipe } from '../../../core/format/label.pipe';
import { shortInterruption } from '../../../core/transport/asked';
import { injectSearchedSteps } from './searched-steps';
import { SopCardComponent } from './sop-card.component';
import { isSearchedSop, oneBlank, searchedSop } from './sop-search';
import { SopSelectProductsComponent } from './sop-select-products.component';

/** How many cards are drawn at first, and each time somebody comes near the last of them. */
const few = 10;
/** Pixels. */
const near = 700;

/** The work instructions of the farm, with search and filter. */
@Component({
  selector: 'app-sop-list',
  imports: [
    EmptyComponent,
    IconComponent,
    InputTwoWayDatabindingComponent,
    LabelPipe,
    NoAnswerComponent,
    SopCardComponent,
    SopSelectProductsComponent,
    WaitingRowsComponent,
  ],
  templateUrl: './sop-list.component.html',
  styleUrl: './sop-list.component.css',
})
export class SopListComponent {
  /** Not while a manual takes its place. */
  readonly isShown = input(true);

  protected readonly library = inject(SopLibrary);
  private readonly service = inject(SopService);

  private readonly bar = viewChild.required<ElementRef<HTMLElement>>('bar');
  private readonly cards = viewChildren<SopCardComponent, ElementRef<HTMLElement>>(
    SopCardComponent,
    { read: ElementRef },
  );

  /** Nobody waits long for the list who has manuals on his device. */
  private readonly isLate = lasting(() => !this.library.question.hasData(), shortInterruption);
  private readonly isThere = computed(() => this.library.question.hasData() || this.isLate());
  protected readonly steps = injectSearchedSteps();
  private readonly searched = computed(() => {
    const { library } = this;
    const all = this.isThere() ? [...library.sops().values()] : [];
    return all.map((sop) =>
      searchedSop(sop, this.steps.of(sop.id), (text) => library.textOf(text)),
    );
  });
  protected readonly isNarrowed = computed(
    () => this.library.search() !== '' || this.library.selected_products().length > 0,
  );
  protected readonly sops = computed(() => {
    const wish = { search: this.library.search(), products: this.library.selected_products() };
    return this.searched()
      .filter((sop) => isSearchedSop(sop, wish))
      .map(({ sop }) => sop);
  });
  /** From which one comes back to the list. */
  private readonly lastOpen = linkedSignal<string | undefined, string | undefined>({
    source: this.service.current_id,
    computation: (id, before) => id ?? before?.value,
  });
  /** Its author comes back to a search that leaves out what he has saved. */
  protected readonly unseen = computed(() => {
    const { library } = this;
    const id = library.released();
    const isShown = this.sops().some((sop) => sop.id === id);
    const sop = id === this.lastOpen() && !isShown ? library.sops().get(id ?? '') : undefined;
    return sop && library.textOf(sop.title);
  });
  private readonly drawn = signal(few);
  private readonly lastPlace = computed(() =>
    this.sops().findIndex(({ id }) => id === this.lastOpen()),
  );
  protected readonly visible = computed(() =>
    this.sops().slice(0, Math.max(this.drawn(), this.lastPlace() + 1)),
  );
  /** Positions of the cards on screen, from 1. */
  protected readonly range = signal({ start: 0, end: 0 });

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** How far the page was scrolled. */
  private top = 0;

  constructor() {
    const listening = new AbortController();
    inject(DestroyRef).onDestroy(() => listening.abort());
    afterNextRender(() => {
      const room = this.host.closest('main');
      const { signal } = listening;
      // Also told when its content has become higher or lower.
      room?.addEventListener('scroll', () => this.look(room), { signal, passive: true });
    });
    afterRenderEffect(() => {
      if (this.isShown()) untracked(() => this.comeBack());
      else this.lastOpen();
    });
  }

  /** As it was left, with the manual in view from which one comes. */
  private comeBack(): void {
    this.host.closest('main')?.scrollTo(0, this.top);
    const card = this.cards()[this.lastPlace()]?.nativeElement;
    card?.scrollIntoView({ block: 'nearest' });
    card?.querySelector<HTMLElement>('button:enabled')?.focus({ preventScroll: true });
  }

  private look(room: HTMLElement): void {
    if (!this.isShown()) return;
    this.top = room.scrollTop;
    const top = this.bar().nativeElement.getBoundingClientRect().bottom;
    const { bottom } = room.getBoundingClientRect();
    const places = this.cards().map(({ nativeElement }) => nativeElement.getBoundingClientRect());
    const isSeen = (place: DOMRect) => place.bottom > top && place.top < bottom;
    const range = { start: places.findIndex(isSeen) + 1, end: places.findLastIndex(isSeen) + 1 };
    this.range.set(range);
    const last = places.at(-1);
    if (last && last.bottom < bottom + near && this.visible().length < this.sops().length) {
      this.drawn.update((count) => count + few);
    }
  }

  protected setSearch(text: string): void {
    this.library.search.set(oneBlank(text));
  }

  protected showAll(): void {
    this.library.search.set('');
    this.library.selected_products.set([]);
  }
}
