/** Expanding panels of the settings pages: at most one of a page's panels is open. */

export class AccordionService {
  /** Opens or closes a panel of the map in place, and closes the others. */
  openPanel<Panels extends Record<string, boolean | undefined>>(
    key: keyof Panels & string,
    panels: Panels,
  ): Panels {
    const open = !panels[key];
    const states: Record<string, boolean | undefined> = panels;
    for (const panel of Object.keys(states)) states[panel] = false;
    states[key] = open;
    return panels;
  }

  /** The full height of a panel's content in px. */
  getPanelHeight(element?: { nativeElement?: HTMLElement }): number {
    return element?.nativeElement?.scrollHeight ?? 0;
  }
}
