import { Component, inject, output } from '@angular/core';
import { IconComponent } from '../../controls/icon/icon.component';
import { Converters } from '../../core/format/converters';
import { flagAddress, languageName, languageTag } from '../../shell/languages';

const codes = 'de en es fr nl pt ru se dk zh cs fi it lt pl ro sk jp uk tr lv'.split(' ');

/** The demo farm can be seen in these languages. */
@Component({
  selector: 'app-demo-languages',
  imports: [IconComponent],
  templateUrl: './demo-languages.component.html',
  styleUrl: './demo-languages.component.css',
})
export class DemoLanguagesComponent {
  readonly chosen = output<string>();
  readonly back = output();

  protected readonly converters = inject(Converters);
  protected readonly languages = codes.map((code) => ({
    code,
    tag: languageTag(code),
    name: languageName(code),
    flag: flagAddress(code),
  }));
}
