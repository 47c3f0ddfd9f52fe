/** Display flags that pages, header, footer and side menu share. Nothing here acts on them. */
import { signal } from '@angular/core';
import type { LabelKey } from '../format/label-keys';
import type { SelectItem } from './dialogs';

/** Groups of the side menu. */
export const closedMenus = {
  'health-scorer': false,
  calves: false,
  'calves-settings': false,
  pvn: false,
  'pvn-settings': false,
  pj: false,
  'pj-settings': false,
  settings: false,
  life_ids: false,
  lumora: false,
};
export type SubmenuStates = Readonly<typeof closedMenus>;

export class SharedFlags {
  /** Table pages show their info columns or legends. */
  readonly show_info = signal(false);
  /** Table pages hide their filter bar. */
  readonly hide_filter = signal(false);
  /** The table on show has rows that do not pass its filters. */
  readonly filter_hides_rows = signal(false);
  /** A calf's panel is open; the header's filter and info buttons rest meanwhile. */
  readonly show_calf_details = signal(false);
  readonly hide_header = signal(false);
  readonly is_demo_version = signal(false);
  /** Kept while the side menu is built anew with each page. */
  readonly sidemenu_scroll_top = signal(0);
  readonly submenus = signal<SubmenuStates>(closedMenus);
  /** When the calf list last changed, as the footer shows it. */
  readonly last_update_calf_list = signal('');
  /** The page's content is at its top. */
  readonly page_scrollbar_top = signal(true);
  /** The page's content is scrolled to its end. */
  readonly page_scrollbar_bottom = signal(false);

  // The select that lies over the whole app. Its page fills the fields and closes it.
  readonly show_select = signal(false);
  /** Id of the select served; empty after a pick. */
  readonly current_select = signal<string | undefined>(undefined);
  /** Label key. */
  readonly current_select_headline = signal<LabelKey | undefined>(undefined);
  readonly select_items = signal<readonly SelectItem[] | undefined>(undefined);
  /** The entry to highlight: an empty record for none. */
  readonly selected_item = signal<Partial<SelectItem> | undefined>(undefined);
  /** Answers a pick in place of the message bus. */
  readonly selected_item_callback = signal<((item: SelectItem) => void) | undefined>(undefined);

  readonly standard_chart_font_size = 14;
  readonly standard_chart_font_color = '#676a6c';
  readonly standard_chart_font_color_hover = '#003977';
  readonly vl_blue = '#3C85C9';
}
