/**
 * Tells of what waited on this device and the farm has refused in the end: its user has long turned to
 * something else.
 */
import type { Services } from '../../services';
import { reportSave, type SavedPart } from '../editing/save-report';
import type { CommandMessage, ServerMessage } from './protocol';

/** What waited together is told together. */
const burstTime = 1000;

type Needs = Pick<Services, 'config' | 'converters' | 'dataHandler'>;

export class LateRefusals {
  private parts: SavedPart[] = [];

  constructor(private readonly services: Needs) {}

  add(message: CommandMessage, reply: ServerMessage): void {
    const { CALF_iso = '' } = message;
    const { converters, dataHandler } = this.services;
    const present = dataHandler.getCalvesListIso()[CALF_iso];
    const number = (present ?? dataHandler.getTempCalf(message, CALF_iso))?.CALF_number ?? '';
    const answer = { state: 'refused', word: reply.message ?? reply.answer ?? '', reply } as const;
    this.parts.push({
      name: `${converters.getLabel('calf')} ${number}`,
      answer,
      why: present ? undefined : converters.getLabel('calf_is_gone'),
    });
    if (this.parts.length === 1) setTimeout(() => this.tell(), burstTime);
  }

  /** Somebody else may read them. */
  forget(): void {
    this.parts = [];
  }

  private tell(): void {
    if (this.parts.length > 0) reportSave(this.services.config, this.parts);
    this.parts = [];
  }
}
