import { afterEach, test, vi } from 'vitest';
import { LoginService } from '../../../core/session/login-service';
import { openScreen } from '../../../testing/open-screen';
import { ProductDsgvoComponent } from './product-dsgvo.component';

afterEach(() => vi.restoreAllMocks());

test.each([
  ['en', 'Who is responsible'],
  // After a reload the link is spent: the app's own language stays.
  [undefined, 'Who is responsible'],
  ['xx', 'Please contact the service.'],
  ['../en', 'Please contact the service.'],
])('without a login, a link with the language %s shows: %s', async (redirect_param, shown) => {
  vi.spyOn(LoginService.prototype, 'getRedirect').mockReturnValue({ redirect_param });
  const { settle, text } = await openScreen(ProductDsgvoComponent);
  await settle(() => text().includes(shown));
});
