/**
 * One work instruction as all its screens have it: a document of groups, steps and what a step shows.
 * Documents are never changed in place; whoever edits one makes the next.
 */
import type { LabelKey } from '../../core/format/label-keys';
import type { SopImportance, SopPartType, SopSpecial } from './sop-words';

/** What the author wrote, or a label that everybody reads in his own language. */
export interface SopText {
  readonly label?: string;
  readonly text?: string;
}
export type SopTextValue = SopText | string;

/** What a save does with a part on the farm server. */
export type SopPartState = 'NEW' | 'EDITED' | 'OLD' | 'DELETED';

/** Parts travel one by one: each names its owner, and its place among all of them. */
export interface SopPartFields {
  readonly id?: string;
  readonly owner_id?: string;
  readonly sop_id?: string;
  /** From 1. */
  readonly index?: number;
  readonly state?: SopPartState;
  /** Of which part this one is a copy, taken over while somebody typed its title. */
  readonly copy_id?: string;
}

export interface SopColor {
  readonly color: string;
  readonly importance: SopImportance;
}

export interface SopIcon extends SopPartFields {
  readonly type: typeof SopPartType.Icon;
  /** A name in `SopIcons`; empty until one is chosen. */
  readonly icon: string;
  readonly color?: SopColor;
}

export interface SopMedia extends SopPartFields {
  readonly type: typeof SopPartType.Media;
  /** Of the file that the author chose. */
  readonly name?: string;
  readonly mime_type?: string;
  /** The picture itself, where no data server has it. */
  readonly data?: string;
  /** Without its ending. */
  readonly remote_filename?: string;
}

export interface SopParagraph extends SopPartFields {
  readonly type: typeof SopPartType.Text;
  readonly text: SopTextValue;
}

export interface SopWarning extends SopPartFields {
  readonly type: typeof SopPartType.Warning;
  readonly text: SopTextValue;
  readonly media?: SopIcon | SopMedia;
}

export type SopComponent = SopParagraph | SopWarning | SopIcon | SopMedia;

export interface SopPlainStep extends SopPartFields {
  readonly type: typeof SopPartType.Step;
  readonly title?: SopTextValue;
  readonly components?: readonly SopComponent[];
  readonly special?: (typeof SopSpecial)['Last_Word'];
}

export const SopActionType = {
  append: 'APPEND',
  repeat: 'REPEAT',
  exclude: 'EXCLUDE',
  continue: 'CONTINUE',
} as const;
export type SopActionType = (typeof SopActionType)[keyof typeof SopActionType];

/** Where the repeated, skipped or added stretch begins and ends: ids of groups or steps. */
export interface SopAction {
  readonly type: SopActionType;
  readonly from?: string;
  readonly to?: string;
  /** Of an added stretch: its ends by their places, from 0. */
  readonly start_group_index?: number;
  readonly start_step_index?: number;
  readonly end_group_index?: number;
  readonly end_step_index?: number;
}

/** A button of a step that asks. */
export interface SopInteraction {
  readonly type: typeof SopPartType.InteractionPart;
  readonly text: SopTextValue;
  /** "btn btn-primary", "btn btn-danger" or "btn btn-success". */
  readonly class: string;
  readonly action?: SopAction;
}

/** The reader chooses how to go on. */
export interface SopQuestion extends SopPartFields {
  readonly type: typeof SopPartType.UserInteraction;
  readonly title?: SopTextValue;
  /** What follows stays hidden until it is answered. */
  readonly required?: boolean;
  readonly interactions?: readonly SopInteraction[];
}

export type SopStep = SopPlainStep | SopQuestion;

export interface SopGroup extends SopPartFields {
  readonly type: typeof SopPartType.Group;
  readonly title?: SopTextValue;
  readonly steps?: readonly SopStep[];
}

export type SopPart = SopGroup | SopStep | SopComponent;

/** A document without its steps, as the list of the farm has it. */
export interface SopPreview {
  readonly id: string;
  readonly type: typeof SopPartType.Sop;
  /** "edit": not released yet. */
  readonly state: 'edit' | 'released' | 'deleted';
  readonly title: SopTextValue;
  readonly description?: SopTextValue;
  /** The cover. */
  readonly media?: SopMedia;
  /** A key of the farm's products; empty for none. */
  readonly product: string;
  readonly tags?: readonly SopTextValue[];
  readonly creator_id?: number | string;
  readonly creator_farm_id?: number | string;
  /** Unix seconds of the last release: it tells whether a copy is still the newest. */
  readonly creation_date?: number;
  /** The maker wrote it. */
  readonly orvane_original?: boolean;
}

export interface Sop extends SopPreview {
  /** Opening steps, before the groups. */
  readonly initial: readonly SopStep[];
  readonly groups: readonly SopGroup[];
  /** The closing step. */
  readonly last_word: SopPlainStep;
}

/** Why something of them cannot be had or kept. */
export interface SopFailure {
  readonly text: LabelKey;
  /** As of web pages. */
  readonly code?: number;
  /** Nobody has answered: it may go through all the same, or with the next try. */
  readonly isSilent?: boolean;
}

/** A document as it travels. */
export interface SopPacket {
  readonly sop_preview: SopPreview;
  readonly parts: readonly SopPart[];
}
