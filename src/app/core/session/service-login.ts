/** Lets a service technician in who has opened a farmer's browser with a token in the address. */
import type { Services } from '../../services';
import type { ServerMessage } from '../transport/protocol';
import { aboutApp, type Reconnecting } from './reconnecting';

type Needs = Pick<Services, 'config' | 'login' | 'wsHandler'>;

/** Milliseconds that the servers may take to be there, and then to answer. */
const patience = 5000;
const longestAnswer = 20_000;

export async function logInForService(
  service_connection_token: string,
  services: Needs,
  reconnecting: Reconnecting,
): Promise<void> {
  const { config, wsHandler } = services;
  void config.navigate('/app-verification');
  await wsHandler.startUp();
  // The page stays, and offers the ordinary login.
  const tellSilence = () => config.setLoadingScreen({ state: 'TIMEOUT' });
  if (!(await isServerThere(services))) return tellSilence();
  const login = { cmd: 'LOGIN', service_connection_token, ...aboutApp(config) };
  const message = reconnecting.begin(login);
  const silence = setTimeout(tellSilence, longestAnswer);
  const answered = (reply: ServerMessage) => {
    clearTimeout(silence);
    if (reply.message !== 'SUCCESS') return;
    wsHandler.websocket_connection_state_callback = undefined;
    void config.navigate('/app-home');
  };
  wsHandler.send(message, answered, message.token);
}

async function isServerThere({ login }: Needs): Promise<boolean> {
  const end = Date.now() + patience;
  while (login.getOnlineState() !== 'LOGGED_OUT_ONLINE') {
    if (Date.now() >= end) return false;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  return true;
}
