/** The commands by which work instructions come from the farm server, and go back to it. */
import type { Command } from '../../core/transport/ask';
import type { ServerMessage } from '../../core/transport/protocol';
import { intOf, listOf, recordOf, textOf } from '../../core/values';
import { readPart, readPreview } from './sop-readers';
import type { SopPacket, SopPart, SopPreview } from './sop-records';

/** Behind the farm server stands another one, whose status every reply carries. */
function isDone({ http_status_code }: ServerMessage): boolean {
  const status = intOf(http_status_code) ?? 0;
  return status >= 100 && status < 300;
}

export interface SopOverview {
  readonly sops: readonly SopPreview[];
  /** Servers tell them as a list, or each under its id. */
  readonly isList: boolean;
  /** Host of the server that keeps the pictures. */
  readonly cdm_url?: string;
}

export const getSopOverview = (): Command<SopOverview> => ({
  message: { cmd: 'SOP_GET_OVERVIEW' },
  timeout: 30_000,
  isDone,
  read: (data) => {
    const { sops, cdm_url } = recordOf(data);
    return {
      sops: listOf(sops).flatMap((sop) => readPreview(sop) ?? []),
      isList: Array.isArray(sops),
      cdm_url: textOf(cdm_url),
    };
  },
});

/** Without a preview where the server does not know it. */
export interface SopAnswer {
  readonly sop_preview?: SopPreview;
  readonly parts: readonly SopPart[];
}

export const getSop = (id: string): Command<SopAnswer> => ({
  message: { cmd: 'SOP_GET', id },
  isDone,
  read: (data) => {
    const { sop_preview, parts } = recordOf(data);
    return {
      sop_preview: readPreview(sop_preview),
      parts: listOf(parts).flatMap((part) => readPart(part) ?? []),
    };
  },
});

export const saveSop = (data: SopPacket): Command => ({
  message: { cmd: 'SOP_SAVE', data },
  isDone,
});
