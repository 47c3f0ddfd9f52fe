/**
 * Hands the styles of components to the page as style sheets of its own. Angular writes them into
 * `<style>` elements, which a strict content policy refuses.
 */
import { Injectable, ɵSHARED_STYLES_HOST as STYLES_HOST, type Provider } from '@angular/core';
import { ɵSharedStylesHost as StylesHost } from '@angular/platform-browser';

export function provideAdoptedStyles(): Provider {
  return { provide: STYLES_HOST, useClass: AdoptedStyles };
}

@Injectable()
class AdoptedStyles extends StylesHost {
  private readonly adopted = new Map<string, { sheet: CSSStyleSheet; users: number }>();

  /** The development server names the addresses of styles, which it can then exchange. */
  override addStyles(styles: string[], addresses?: string[]): void {
    super.addStyles([], addresses);
    for (const text of styles) {
      const known = this.adopted.get(text);
      if (known) known.users++;
      else this.adopt(text);
    }
  }

  override removeStyles(styles: string[], addresses?: string[]): void {
    super.removeStyles([], addresses);
    for (const text of styles) {
      const known = this.adopted.get(text);
      if (!known || --known.users > 0) continue;
      this.adopted.delete(text);
      document.adoptedStyleSheets = document.adoptedStyleSheets.filter(
        (sheet) => sheet !== known.sheet,
      );
    }
  }

  private adopt(text: string): void {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(text);
    this.adopted.set(text, { sheet, users: 1 });
    document.adoptedStyleSheets.push(sheet);
  }
}
