import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { PLATFORM } from '../../core/app/platform-token';
import { HelpButtonComponent } from './help-button.component';
import { HelpService } from './help-service';

test('the help button follows the screen, and each document is fetched once', async () => {
  const { element, settle } = await openScreen(HelpButtonComponent);
  const files = TestBed.inject(PLATFORM).files;
  const arrivals = new Map<string, (document: unknown) => void>();
  const fetch = vi
    .spyOn(files, 'readShipped')
    .mockImplementation((path) => new Promise((resolve) => arrivals.set(path, resolve)));
  const help = TestBed.inject(HelpService);
  const isShown = () => element.querySelector('button') !== null;
  const arrive = (name: string, document: unknown) =>
    arrivals.get(`./assets/help/velmora-help-${name}.json`)?.(document);

  help.current_identifier = 'velmora-help-startpage';
  help.current_identifier = 'velmora-help-calendar';
  arrive('startpage', []);
  await settle();
  expect(isShown()).toBe(false);

  help.current_identifier = 'velmora-help-startpage';
  await settle(isShown);
  // This farm has no help for the calendar.
  arrive('calendar', undefined);
  help.current_identifier = 'velmora-help-calendar';
  await settle(() => !isShown());
  help.current_identifier = 'velmora-help-calendar';
  expect(fetch).toHaveBeenCalledTimes(2);
});
