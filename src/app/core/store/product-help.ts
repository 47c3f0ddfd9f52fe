import type { ProductHelpItem } from './records';

/** The manuals that the help frame can open. */
export function productHelp(): ProductHelpItem[] {
  return [
    {
      product_id: 7,
      key: 'vl',
      label: 'dv_',
      f: 'dvx',
      folder: 'dvx_online_help_new',
      page: 11,
      active: false,
    },
    {
      product_id: 8,
      key: 'pj',
      label: 'scalora',
      f: 'pj',
      folder: 'pj_online_help',
      page: 1,
      active: false,
    },
  ];
}

/** Marks the manual of one product; none for 0. */
export function activate(items: ProductHelpItem[], product_id: number | string): void {
  for (const item of items) item.active = item.product_id === Number(product_id);
}
