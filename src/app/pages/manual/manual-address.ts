/** Where the online manuals are. */
import type { ProductHelpItem } from '../../core/store/records';

export function manualAddress(
  host: string,
  { folder, page, f }: ProductHelpItem,
  language: string,
  hash: string,
): string {
  const query = new URLSearchParams({ p: String(page), language, product: 'vl', hash, f });
  return `https://${host}/${folder}/index.php?${query}`;
}
