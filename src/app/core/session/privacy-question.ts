/** Asks whether the user agrees to the privacy terms, as the cloud and the farm server demand. */
import type { Services } from '../../services';
import { askWith } from '../transport/ask';
import { answerOf } from '../window/dialogs';
import { agreePrivacy } from './login-commands';

/** Undecided while the server has not taken note of a "yes". */
export async function askForAgreement(
  services: Pick<Services, 'config' | 'wsHandler'>,
): Promise<boolean | undefined> {
  const agreed = await answerOf(services.config, {
    type: 'privacy_dialog',
    header: 'privacy_header',
    cancel_button: 'no',
    ok_button: 'yes',
  });
  if (!agreed) return false;
  const { state } = await askWith(services)(agreePrivacy(), { tellRefusal: true });
  return state === 'done' || undefined;
}
