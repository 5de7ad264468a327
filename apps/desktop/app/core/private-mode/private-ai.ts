// Whether the person keeps their AI on this computer. The main process keeps that for each account, so it is told who works here.
import { isLocalContext, shellCapabilities } from '../host/host.ts';
import { createLogger } from '../log/logger.ts';
import { session } from '../session/session.ts';
import { createStore } from '../store.ts';
import { activeWorkspace } from '../workspace/active-workspace.ts';

const log = createLogger('private-ai');
/** As the main process has last said. */
const chosen = createStore(false);
let isListening = false;

export function privateAiAvailable(): boolean {
  return Boolean(privateMode());
}

export function isPrivateAi(): boolean {
  return isLocalContext() || chosen.get();
}

/** For the account that works here. Fails while there is none. */
export async function setPrivateAi(isOn: boolean): Promise<void> {
  await privateMode()?.set(isOn);
}

/** Hears each new value, until the function that it gives is called. */
export function subscribePrivateAi(hear: (isOn: boolean) => void): () => void {
  return chosen.subscribe(() => hear(chosen.get()));
}

/** Empty ids say that nobody is signed in. */
export async function bindPrivateAiSession(
  accountId: string,
  workspaceId: string,
  author: unknown = null,
): Promise<void> {
  const bridge = privateMode();
  if (!bridge) return;
  try {
    if (!isListening) bridge.onChange(chosen.set);
    isListening = true;
    await bridge.bindSession(accountId, workspaceId, author);
    chosen.set(await bridge.get());
  } catch (error) {
    log.warn('bind failed', String(error).slice(0, 120));
  }
}

/** Binds whoever works here now, and everybody who signs in or out later. */
export function followPrivateAi(): void {
  let bound: string | undefined;
  const bind = () => {
    const { user } = session.get();
    const [account, workspace] = [user?.id ?? '', (user && activeWorkspace.get()?.id) ?? ''];
    if (bound === `${account} ${workspace}`) return;
    bound = `${account} ${workspace}`;
    void bindPrivateAiSession(account, workspace);
  };
  session.subscribe(bind);
  activeWorkspace.subscribe(bind);
  bind();
}

function privateMode() {
  return shellCapabilities()?.aiDevice?.privateMode;
}
