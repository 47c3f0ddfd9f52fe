import { filter, firstValueFrom } from 'rxjs';
import { test } from 'vitest';
import { openScreen } from '../../../testing/open-screen';
import { CalfSelectionComponent } from './calf-selection.component';

test('a technician who turns to another farm finds its calves', async () => {
  const { element, services, settle } = await openScreen(
    CalfSelectionComponent,
    {},
    { environment: 'VELMORA.NET' },
  );
  const { config, dataHandler, login, wsHandler } = services;
  const user = { user_name: 'technician', password: 'technician' };
  const version = config.getAppVersion();
  wsHandler.sendWithResponse(
    { cmd: 'LOGIN', farm_name: 'Sonnenhof', version, ...user },
    () => undefined,
  );
  await settle(() => login.getUserLoggedIn());
  // The storage says later than the farm that nothing is left of the one before.
  const isCleared = firstValueFrom(
    dataHandler.getMessage().pipe(filter(({ state }) => String(state) === 'GET_GROUP_options')),
  );
  wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data: 2 }, () => undefined);
  await isCleared;
  await settle(() => element.querySelectorAll('[role=row]').length > 5);
});
