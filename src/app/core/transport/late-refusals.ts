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

  add({ CALF_iso = '' }: CommandMessage, reply: ServerMessage): void {
    const { converters, dataHandler } = this.services;
    const number = dataHandler.getCalvesListIso()[CALF_iso]?.CALF_number ?? '';
    const answer = { state: 'refused', word: reply.message ?? reply.answer ?? '', reply } as const;
    this.parts.push({ name: `${converters.getLabel('calf')} ${number}`, answer });
    if (this.parts.length === 1) setTimeout(() => this.tell(), burstTime);
  }

  private tell(): void {
    reportSave(this.services.config, this.parts);
    this.parts = [];
  }
}
