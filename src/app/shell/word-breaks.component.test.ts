import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { openScreen } from '../testing/open-screen';
import { provideWordBreaks } from './word-breaks';

@Component({
  template: `<p [title]="text" [attr.aria-label]="text" [attr.data-name]="text">{{ text }}</p>
    <b>Gewichtsgruppen</b>`,
})
class LongWordsComponent {
  protected readonly text = 'Alle Gewichtsgruppen anzeigen';
}

test('long words on the page break between syllables, and those of tooltips do not', async () => {
  TestBed.configureTestingModule({ providers: [provideWordBreaks()] });
  const { services, fixture, find } = await openScreen(LongWordsComponent);
  expect(find('p').textContent).toBe('Alle Gewichtsgruppen anzeigen');

  services.converters.setTranslations({ word_breaks: 'Gewichts|grup|pen' });
  fixture.destroy();
  const again = TestBed.createComponent(LongWordsComponent).nativeElement as HTMLElement;
  TestBed.tick();
  const paragraph = again.querySelector('p');
  expect(paragraph?.textContent).toBe('Alle Gewichts\u00adgrup\u00adpen anzeigen');
  expect(paragraph?.ariaLabel).toBe(paragraph?.textContent);
  expect(paragraph?.dataset['name']).toBe(paragraph?.textContent);
  expect(paragraph?.title).toBe('Alle Gewichtsgruppen anzeigen');
  expect(again.querySelector('b')?.textContent).toBe('Gewichts\u00adgrup\u00adpen');
});
