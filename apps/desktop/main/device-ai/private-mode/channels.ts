// Private Mode as the windows reach it: whether it is on for whom, and how far its setup is.
import { join } from 'node:path';
import type { InvokeChannel } from '#shared/shell/channels.ts';
import type { Contents } from '../../../platform/host.ts';
import { checkSender, type InstallWindows, tellWindows } from '../packs/install-channels.ts';
import { PrivateAiStore } from './private-ai-store.ts';
import type { PrivateSetup } from './private-setup.ts';

export interface PrivateMode {
  /** Whether AI calls of this window have to stay on this computer. */
  privateAiFor(contents: Contents): boolean;
  /** The same for the main window. */
  isCloudPrivateAi(): boolean;
}

/** The workspace on this computer is always private. In the main window, the account that works there decides. */
export function installPrivateMode(
  places: InstallWindows,
  userData: string,
  personLeft: () => void,
): PrivateMode {
  const store = new PrivateAiStore(join(userData, 'private-ai.json'));
  let account: string | null = null;
  // Before it is known who works there, one who wants it private is enough.
  const isCloudPrivateAi = () => (account === null ? store.anyOn() : store.read(account)) !== false;
  const privateAiFor = ({ partition }: Contents) => partition === 'local' || isCloudPrivateAi();
  const tell = () => {
    const clouds = places.windows().filter(({ partition }) => partition === 'cloud');
    tellWindows({ ...places, windows: () => clouds }, 'private-mode:changed', isCloudPrivateAi());
  };
  places.host.handle('private-mode:get', ({ contents }) => privateAiFor(contents));
  places.host.handle('private-mode:set', async (from, isOn) => {
    checkSender(places, from);
    if (from.contents.partition === 'local') return true;
    if (account === null) throw new Error('Nobody is signed in');
    await store.set(account, isOn === true);
    tell();
    return isCloudPrivateAi();
  });
  places.host.handle('private-mode:bind', (from, accountId) => {
    checkSender(places, from);
    if (from.contents.partition === 'local') return true;
    const before = isCloudPrivateAi();
    const next = typeof accountId === 'string' && accountId ? accountId : null;
    if (account !== null && next !== account) personLeft();
    account = next;
    if (isCloudPrivateAi() !== before) tell();
    return isCloudPrivateAi();
  });
  return { privateAiFor, isCloudPrivateAi };
}

/** `onStop` hears whether the person wants no setup now. */
export function registerSetupChannels(
  places: InstallWindows,
  setup: () => Promise<PrivateSetup>,
  onStop: (isStopped: boolean) => unknown,
): void {
  let loading: Promise<PrivateSetup> | undefined;
  const ready = () =>
    (loading ??= setup().then((made) => {
      made.onChange((status) => tellWindows(places, 'ai-device:setup-changed', status));
      return made;
    }));
  const answer = (verb: string, act: (made: PrivateSetup, chosen: unknown) => unknown) =>
    places.host.handle(`ai-device:setup-${verb}` as InvokeChannel, async (from, chosen) => {
      checkSender(places, from);
      return act(await ready(), chosen);
    });
  answer('status', (made) => made.refresh());
  answer('start', async (made, chosen) => {
    await onStop(false);
    return made.start(Array.isArray(chosen) ? chosen.map(String) : []);
  });
  answer('retry', (made) => made.retry());
  answer('cancel', async (made) => {
    await onStop(true);
    return made.cancel();
  });
}
