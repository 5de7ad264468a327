// The channels by which the program's own windows install a model and watch it.

import type { InstallFamily } from '#shared/device-ai/device-bridge.ts';
import { deviceAiLog } from '#shared/device-ai/device-log.ts';
import type { EventChannel, InvokeChannel } from '#shared/shell/channels.ts';
import type { Contents, DesktopHost, Sender } from '../../../platform/host.ts';
import type { PackInstaller } from './model-installer.ts';

export interface InstallWindows {
  host: Pick<DesktopHost, 'handle'>;
  /** The main window's page and the one of the workspace on this computer. */
  windows(): readonly Contents[];
}

/** Fails for everybody but the program's own windows. */
export function checkSender({ windows }: InstallWindows, { contents, topFrame }: Sender): void {
  // The sender has to be the top frame of a living page that is in the list at this moment; a
  // frame inside such a page is refused.
  if (topFrame && contents.isAlive() && windows().includes(contents)) return;
  deviceAiLog.warn('install-sender-denied', { sender: contents.id });
  throw new Error('Install IPC sender denied');
}

export function tellWindows({ windows }: InstallWindows, channel: EventChannel, state: unknown): void {
  for (const contents of windows()) {
    // Caught for each window, so that one that closes meanwhile doesn't keep the news from the
    // others.
    try {
      if (contents.isAlive()) contents.send(channel as 'ai-device:install-changed', state as never);
    } catch {
      deviceAiLog.warn('install-event-failed', { window: contents.id });
    }
  }
}

export function registerModelInstallIPC(
  places: InstallWindows,
  installer: () => Promise<PackInstaller>,
  {
    family = 'install',
    confirm,
  }: { family?: InstallFamily; confirm?: (contents: Contents, bytes?: number) => Promise<boolean> } = {},
): void {
  let loading: Promise<PackInstaller> | undefined;
  // Makes the installer at the first call that needs it and shares it among later ones, so
  // `onChange` is subscribed once and windows hear of each change once.
  const ready = () =>
    (loading ??= installer().then((made) => {
      made.onChange((state) => tellWindows(places, `ai-device:${family}-changed` as EventChannel, state));
      return made;
    }));
  const answer = (verb: string, act: (made: PackInstaller, from: Sender) => unknown) =>
    places.host.handle(`ai-device:${family}-${verb}` as InvokeChannel, async (from) => {
      // Checked before `ready`, so a refused sender doesn't even cause the installer to be made.
      checkSender(places, from);
      return act(await ready(), from);
    });
  answer('status', (made) => made.status());
  answer('cancel', (made) => made.cancel());
  answer('start', async (made, { contents }) => {
    // Only a start asks the person. A refusal isn't a fault: the window gets the unchanged status
    // back.
    if (confirm && !(await confirm(contents, made.status().bytes))) {
      deviceAiLog.info('install-start-declined', { family });
      return made.status();
    }
    return made.start();
  });
}
