/**
 * Lets the long words of every text on the page break between syllables. So do those of names for
 * readers of the screen: whoever tells his device what to press says what he sees.
 */
import { inject, Injectable, RendererFactory2, type Provider, type Renderer2 } from '@angular/core';
import { ɵDomRendererFactory2 as DomRendererFactory } from '@angular/platform-browser';
import { Converters } from '../core/format/converters';

/** Phones show the name of a column above each value (`data-name`). */
const isRead = new Set(['aria-label', 'data-name']);

export function provideWordBreaks(): Provider {
  return { provide: RendererFactory2, useClass: BreakingRenderers };
}

@Injectable()
class BreakingRenderers extends DomRendererFactory {
  private readonly converters = inject(Converters);
  /** Components of one kind share theirs. */
  private readonly taught = new WeakSet<Renderer2>();

  override createRenderer(...of: Parameters<DomRendererFactory['createRenderer']>): Renderer2 {
    const renderer = super.createRenderer(...of);
    if (this.taught.has(renderer)) return renderer;
    this.taught.add(renderer);
    const breakable = (text: string) => this.converters.breakable(text);
    const createText = renderer.createText.bind(renderer);
    const setValue = renderer.setValue.bind(renderer);
    const setAttribute = renderer.setAttribute.bind(renderer);
    return Object.assign(renderer, {
      createText: (text: string) => createText(breakable(text)) as unknown,
      setValue: (node: unknown, text: string) => setValue(node, breakable(text)),
      setAttribute: (element: unknown, name: string, value: string, namespace?: string | null) =>
        setAttribute(element, name, isRead.has(name) ? breakable(value) : value, namespace),
    });
  }
}
