/** Where the online manuals are, and what opens them. */
import type { ProductHelpItem } from '../../core/store/records';
import type { Command } from '../../core/transport/ask';
import { textOf } from '../../core/values';

/** The text that lets one into the manuals. */
export const getDocumentHash = (): Command<string> => ({
  message: { cmd: 'GET_DOCUMENT_HASH' },
  isDone: ({ data }) => Boolean(textOf(data)),
  read: (data) => textOf(data) ?? '',
});

export function manualAddress(
  host: string,
  { folder, page, f }: ProductHelpItem,
  language: string,
  hash: string,
): string {
  const query = new URLSearchParams({ p: String(page), language, product: 'vl', hash, f });
  return `https://${host}/${folder}/index.php?${query}`;
}
