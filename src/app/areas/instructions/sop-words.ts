/** The words by which work instructions name their parts, on the wire and in what is stored. */

export const SopPartType = {
  Text: 'TEXT',
  Media: 'MEDIA',
  Warning: 'WARNING',
  Icon: 'ICON',
  /** Of a group, at the beginning of the instructions, or at their end. */
  Step: 'STEP',
  /** The instructions themselves. */
  Sop: 'SOP',
  Group: 'GROUP',
  Component: 'COMPONENT',
  /** A step at which the reader chooses how to go on, and one of its choices. */
  UserInteraction: 'USER_INTERACTION',
  InteractionPart: 'INTERACTION_PART',
} as const;
export type SopPartType = (typeof SopPartType)[keyof typeof SopPartType];

export const SopImportance = {
  Normal: 'normal',
  Important: 'important',
  Not_Important: 'not_important',
} as const;
export type SopImportance = (typeof SopImportance)[keyof typeof SopImportance];

/** Marks the step that closes the instructions. */
export const SopSpecial = { Last_Word: 'Last_Word' } as const;
