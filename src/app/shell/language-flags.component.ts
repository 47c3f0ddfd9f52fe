import { Component, computed, input, output } from '@angular/core';
import { LabelPipe } from '../core/format/label.pipe';
import { flagAddress, languageName, languageTag } from '../core/format/languages';

/** A choice of languages by flag and name, for people whose language the app does not know yet. */
@Component({
  selector: 'app-language-flags',
  imports: [LabelPipe],
  template: `
    <h2>{{ 'select_language' | label }}</h2>
    <ul>
      @for (language of languages(); track language.code) {
        <li>
          <button type="button" (click)="chosen.emit(language.code)">
            <img [src]="language.flag" [alt]="language.code" width="64" height="48" />
            <span [lang]="language.tag">{{ language.name }}</span>
          </button>
        </li>
      }
    </ul>
  `,
  styleUrl: './language-flags.component.css',
})
export class LanguageFlagsComponent {
  /** Codes of the app. */
  readonly codes = input.required<readonly string[]>();
  readonly chosen = output<string>();

  protected readonly languages = computed(() =>
    this.codes().map((code) => ({
      code,
      tag: languageTag(code),
      name: languageName(code),
      flag: flagAddress(code),
    })),
  );
}
