// The object `window.veskarune` of the main window: the main process behind a list of channels, the service behind
// the calls about files.

import type { EventChannel, InvokeChannel, ServiceChannels } from '#shared/shell/channels.ts';
import type { AIStreamHearer, DesktopBridge } from '#shared/shell/desktop-bridge.ts';
import { clipboardWrite } from '#shared/shell/dom/clipboard-write.ts';
import { fileCalls } from '#shared/shell/file-calls.ts';
import { INVOKE_CHANNELS, RECEIVE_CHANNELS } from '#shared/shell/window-channels.ts';
import type { WindowIpc } from '#shared/shell/window-ipc.ts';
import { SERVICE_CHANNELS, serverFetch, serverFetchAuth } from './service-calls.ts';

/** Long enough to save a large page over a slow line. */
const FILE_CALL_MS = 60_000;

/**
 * Works on the line it is given and keeps no state of its own, so each call gives an independent
 * bridge.
 */
export function createDesktopBridge(ipc: WindowIpc): DesktopBridge {
  return {
    invoke: ((channel, ...args) => answerChannel(ipc, channel, args)) as DesktopBridge['invoke'],
    onMenuEvent(channel, hear) {
      // The TypeScript type doesn't bind the page at run time, so the name is checked here. This
      // throws at once instead of returning a rejected promise.
      if (!RECEIVE_CHANNELS.includes(channel as EventChannel))
        throw new Error(`IPC receive not allowed on channel: ${channel}`);
      return ipc.on(channel, hear);
    },
    onAIStream: (hear) => hearStream(ipc, hear),
    ...fileCalls(async (method, path, body) => {
      // The long limit holds for each call about files, reading included.
      const { ok, status, data, refusal } = await serverFetchAuth(method, path, body, FILE_CALL_MS);
      // On a refusal the explanation travels in the place of the data. That is how a save answered
      // with 409 can still tell its caller the current revision.
      return { ok, status, data: ok ? data : refusal };
    }),
    localFolder: {
      open: () => ipc.invoke('local:openFolder'),
      readFile: (path) => ipc.invoke('local:readFile', path),
    },
    clipboardWrite,
  };
}

/**
 * The main process's list is looked at first, so a channel on both lists would go there. Being
 * async, it turns an unknown channel into a rejection.
 */
async function answerChannel(ipc: WindowIpc, channel: string, args: unknown[]): Promise<unknown> {
  if (INVOKE_CHANNELS.includes(channel as InvokeChannel))
    return ipc.invoke(channel as InvokeChannel, ...(args as []));
  // Own properties only: a name such as 'toString' would otherwise be found on the prototype and
  // taken for a route.
  if (!Object.hasOwn(SERVICE_CHANNELS, channel)) throw new Error(`Unknown IPC channel: ${channel}`);
  const [method, path] = SERVICE_CHANNELS[channel as keyof ServiceChannels];
  // The service gets just the first argument as its body; further ones are dropped.
  return serverFetch(method, path, args[0]);
}

/**
 * Subscribes to four channels at once and returns one function that leaves them all. The stream's
 * end doesn't unsubscribe by itself, so the caller has to call it.
 */
function hearStream(ipc: WindowIpc, hear: AIStreamHearer): () => void {
  const offs = [
    ipc.on('ai:stream-chunk', (text) => hear.onChunk(text)),
    ipc.on('ai:stream-progress', (progress) => {
      // Progress comes as a bare number or as an object: 42 becomes { tokens: 42 }. The extra
      // truth test is for null, whose typeof is 'object' too. Other values are ignored.
      if (typeof progress === 'number') hear.onProgress?.({ tokens: progress });
      else if (typeof progress === 'object' && progress) hear.onProgress?.(progress);
    }),
    ipc.on('ai:stream-end', () => hear.onEnd({ confirmed: true })),
    ipc.on('ai:stream-error', (message) => hear.onError(message)),
  ];
  return () => {
    for (const off of offs) off();
  };
}
