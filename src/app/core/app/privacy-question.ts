/** Asks whether the user agrees to the privacy terms, as the cloud and the farm server demand. */
import type { Services } from '../../services';
import { askWith } from '../transport/ask';
import { agreePrivacy } from './login-commands';

/** `answered` hears of a "yes" when the server has taken note of it. */
export function askForAgreement(
  services: Pick<Services, 'config' | 'wsHandler'>,
  answered: (isAgreed: boolean) => unknown,
): void {
  services.config.openModal({
    type: 'privacy_dialog',
    header: 'privacy_header',
    cancel_button: 'no',
    ok_button: 'yes',
    callback: (agreed?: object) => {
      if (!agreed) return void answered(false);
      void askWith(services)(agreePrivacy(), { tellRefusal: true }).then(
        ({ state }) => state === 'done' && answered(true),
      );
    },
  });
}
