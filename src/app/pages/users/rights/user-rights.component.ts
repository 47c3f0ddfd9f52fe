import {
  afterNextRender,
  Component,
  computed,
  type ElementRef,
  inject,
  Injector,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { updateUserAccess, type FarmUser } from '../../../areas/users/user-commands';
import { DialogButtonsComponent } from '../../../controls/dialog/dialog-buttons.component';
import { OvCheckboxComponent } from '../../../controls/toggle/ov-checkbox.component';
import { injectDraft, type Words } from '../../../core/editing/draft';
import { injectSaving } from '../../../core/editing/saving';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { LabelPipe } from '../../../core/format/label.pipe';
import type { Right, RightsArea } from '../../../core/session/rights';
import { isRecord } from '../../../core/values';
import { HelpButtonComponent } from '../../../shell/help/help-button.component';
import { SideMenuItemComponent } from '../../../shell/menu/side-menu-item.component';
import { endOnceSaved } from '../end-once-saved';
import { UserFailureComponent } from '../user-failure.component';
import { isFree, placeOf, rights, tickAll, tickOne, ticksOf, withTicks, type Ticks } from './ticks';
import { user_access_pages, type UserAccessPage } from './user-access-pages';

/** Without the whole tree a save would take all rights away. */
const hasTree = ({ user_access }: FarmUser) => Object.keys(user_access).length > 0;

/** What a user may open and change, in the order of the menu. One area is open at a time. */
@Component({
  selector: 'app-user-rights',
  imports: [
    DialogButtonsComponent,
    HelpButtonComponent,
    LabelPipe,
    OvCheckboxComponent,
    SideMenuItemComponent,
    UserFailureComponent,
  ],
  templateUrl: './user-rights.component.html',
  styleUrl: './user-rights.component.css',
  host: { class: 'dialog' },
})
export class UserRightsComponent {
  /** Nothing once the account is deleted. */
  readonly user = input<FarmUser>();
  readonly ended = output();

  private readonly converters = inject(Converters);
  private readonly injector = inject(Injector);
  private readonly room = viewChild.required<ElementRef<HTMLElement>>('room');

  protected readonly rights = rights;
  protected readonly open = signal<RightsArea | undefined>(undefined);
  protected readonly submenus = computed(() => ({ [this.open() ?? '']: true }));
  /** Whether everything was ticked at once, and nothing was taken away since. */
  protected readonly all = signal<Readonly<Record<Right, boolean>>>({
    access: false,
    manage: false,
  });

  private readonly draft = injectDraft(
    () => {
      const user = this.user();
      return user && hasTree(user) ? ticksOf(user.user_access) : undefined;
    },
    { tell: (ticks) => this.wordsOf(ticks) },
  );
  protected readonly saving = injectSaving(
    this.draft,
    (ticks, ask) => {
      const { user_id = 0, user_access = {} } = this.user() ?? {};
      return ask(updateUserAccess(user_id, withTicks(user_access, ticks)));
    },
    { fault: () => this.fault() },
  );
  private readonly access = computed(() => this.user()?.user_access ?? {});
  private readonly ticks = computed((): Ticks => this.draft.value() ?? {});

  protected readonly rows = computed(() =>
    user_access_pages
      .filter(({ key1, key2 }) => !key2 || key1 === this.open())
      .flatMap((page) => {
        const area = this.user()?.user_access[page.key1];
        const node = page.key2 ? area?.[page.key2] : area;
        return isRecord(node) ? this.rowOf(page, node) : [];
      }),
  );

  private fault(): string | undefined {
    const user = this.user();
    if (user && hasTree(user)) return undefined;
    return this.converters.getLabel(user ? 'rights_not_told' : 'user_gone');
  }

  constructor() {
    endOnceSaved(this.saving, this.ended);
  }

  private rowOf(page: UserAccessPage, node: Readonly<Record<string, unknown>>) {
    const isArea = !page.key2;
    const word = (key: LabelKey) => this.converters.getLabel(key);
    const pages = page.pages?.map(word).join(', ');
    const place = pages ? `${word(page.label)} (${pages})` : word(page.label);
    return {
      page,
      pages,
      isOpen: page.key1 === this.open(),
      hasSubmenu: isArea && Object.values(node).some(isRecord),
      boxes: rights.map((right) => {
        const isFixed = !isFree(node[right]);
        const isShown = !isFixed || node[right] === 'granted_fixed';
        const isTicked = isFixed || !!this.ticks()[placeOf(page)]?.includes(right);
        return { right, name: `${place}: ${word(right)}`, isShown, isFixed, isTicked };
      }),
    };
  }

  /** The heading stays under the finger, also when an area above it closes. */
  protected openSubmenu(area: RightsArea, { currentTarget }: Event): void {
    const heading = currentTarget as HTMLElement;
    const { top } = heading.getBoundingClientRect();
    this.open.update((open) => (open === area ? undefined : area));
    const keepPlace = () => {
      const room = this.room().nativeElement;
      room.scrollTop += heading.getBoundingClientRect().top - top;
      // At the lower edge nobody would see that something has opened.
      const [, ...rows] = room.querySelectorAll('.open');
      rows.slice(0, 3).at(-1)?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
    };
    afterNextRender({ write: keepPlace }, { injector: this.injector });
  }

  protected tick(page: UserAccessPage, right: Right, state: boolean): void {
    this.change(tickOne(this.access(), this.ticks(), page, right, state));
  }

  protected checkIfAllSelected(right: Right, state: boolean): void {
    this.change(tickAll(this.access(), this.ticks(), right, state));
    this.all.update((all) => ({ ...all, [right]: state }));
  }

  private change(ticks: Ticks): void {
    const before = this.ticks();
    const keeps = (right: Right) =>
      Object.entries(ticks).every(
        ([place, given]) => given.includes(right) || !before[place]?.includes(right),
      );
    this.all.update(({ access, manage }) => ({
      access: access && keeps('access'),
      manage: manage && keeps('manage'),
    }));
    this.draft.change(ticks);
  }

  /** What pages of one name give: some are in several areas. */
  private wordsOf(ticks: Ticks): Words {
    const word = (key: LabelKey) => this.converters.getLabel(key);
    const given = (page: UserAccessPage) => {
      const words = (ticks[placeOf(page)] ?? []).map(word).join(', ') || '–';
      const area = page.key2 && user_access_pages.find(({ key1 }) => key1 === page.key1);
      return area ? `${word(area.label)}: ${words}` : words;
    };
    const labels = new Set(user_access_pages.map(({ label }) => label));
    return Array.from(labels, (label) => {
      const namesakes = user_access_pages.filter((page) => page.label === label);
      return [label, namesakes.map(given).join('; ')];
    });
  }
}
