// The AI on this computer as a window reaches it: an object over a fixed list of channels and nothing else.

import type { InvokeChannel } from '../shell/channels.ts';
import type { WindowIpc } from '../shell/window-ipc.ts';
import type {
  DeviceAiStatus,
  DeviceAnswer,
  DeviceRequestOptions,
  PackState,
  PrivateSetupStatus,
} from './device-states.ts';

/**
 * The install names must keep the form "ai-device:", family, "-", verb, because `installBridge`
 * puts them together at run time and its cast keeps the compiler from noticing a name that isn't
 * listed.
 */
export const AI_DEVICE_INVOKE_CHANNELS = [
  'ai-device:request',
  'ai-device:abort',
  'ai-device:status',
  'ai-device:install-status',
  'ai-device:install-start',
  'ai-device:install-cancel',
  'ai-device:picture-install-status',
  'ai-device:picture-install-start',
  'ai-device:picture-install-cancel',
  'ai-device:setup-status',
  'ai-device:setup-start',
  'ai-device:setup-retry',
  'ai-device:setup-cancel',
  'ai-device:speech-install-status',
  'ai-device:speech-install-start',
  'ai-device:speech-install-cancel',
  'private-mode:get',
  'private-mode:set',
  'private-mode:bind',
] as const;

export const AI_DEVICE_RECEIVE_CHANNELS = [
  'ai-device:chunk',
  'private-mode:changed',
  'ai-device:install-changed',
  'ai-device:picture-install-changed',
  'ai-device:speech-install-changed',
  'ai-device:setup-changed',
  'ai-device:status-changed',
] as const;

/**
 * Each word goes unchanged into the channel names, so a new family needs its status, start, cancel
 * and changed channels in the lists above.
 */
export type InstallFamily = 'install' | 'picture-install' | 'speech-install' | 'setup';
type FamilyState<F extends InstallFamily> = F extends 'setup' ? PrivateSetupStatus : PackState;

export interface InstallBridge<State = PackState> {
  status(): Promise<State>;
  /** The setup takes the chosen packs beside the text model; the others take nothing. */
  start(chosen?: string[]): Promise<State>;
  cancel(): Promise<State>;
  /**
   * Gives back the function that ends the listening; whoever subscribes has to keep it.
   */
  onChange(hear: (state: State) => void): () => void;
}

export interface AiDeviceBridge {
  /** `onChunk` hears the pieces of a streamed answer, then null. They can come before the answer does. */
  request(
    path: string,
    body: unknown,
    options: DeviceRequestOptions,
    onChunk?: (chunk: string | null) => void,
  ): Promise<DeviceAnswer>;
  abort(requestId: string): Promise<void>;
  status(): Promise<DeviceAiStatus>;
  onStatus(hear: (status: DeviceAiStatus) => void): () => void;
  privateMode: {
    get(): Promise<boolean>;
    set(on: boolean): Promise<unknown>;
    bindSession(accountId: string, workspaceId: string, author: unknown): Promise<unknown>;
    onChange(hear: (on: boolean) => void): () => void;
  };
  install: InstallBridge;
  pictureInstall: InstallBridge;
  speechInstall: InstallBridge;
  setup: InstallBridge<PrivateSetupStatus> & { retry(): Promise<PrivateSetupStatus> };
}

/**
 * `streams` holds, for each streamed request still running, the function that stops its listener.
 * An entry goes when the closing null arrives, the call fails, the answer turns out not to be
 * streamed, or the request is aborted. The map keeps one function per id, so requests running
 * together need different ids.
 */
export function createAiDeviceBridge(ipc: WindowIpc): AiDeviceBridge {
  const streams = new Map<string, () => void>();
  return {
    async request(path, body, options, onChunk) {
      // Without a listener or the stream option nothing is registered, and the answer is all the
      // caller gets.
      if (!options.stream || !onChunk) return ipc.invoke('ai-device:request', path, body, options);
      // Chunks can come before the answer, so it listens first.
      const stop = hearChunks(ipc, options.requestId, onChunk, () => streams.delete(options.requestId));
      streams.set(options.requestId, stop);
      try {
        const answer = await ipc.invoke('ai-device:request', path, body, options);
        // Only a 200 without a body means that the content comes as chunks, so the listener stays
        // on until the null. Anything else is already complete, and no null may ever come to
        // remove the listener.
        if (answer.status !== 200 || answer.body !== undefined) stop();
        return answer;
      } catch (error) {
        stop();
        throw error;
      }
    },
    abort(requestId) {
      // Stops listening before the abort is sent, so chunks still on their way are dropped and
      // `onChunk` gets no closing null. An id that isn't streaming skips this, but is still passed
      // on.
      streams.get(requestId)?.();
      return ipc.invoke('ai-device:abort', requestId);
    },
    status: () => ipc.invoke('ai-device:status'),
    onStatus: (hear) => ipc.on('ai-device:status-changed', hear),
    privateMode: {
      get: () => ipc.invoke('private-mode:get'),
      set: (on) => ipc.invoke('private-mode:set', on),
      bindSession: (accountId, workspaceId, author) =>
        ipc.invoke('private-mode:bind', accountId, workspaceId, author),
      onChange: (hear) => ipc.on('private-mode:changed', hear),
    },
    install: installBridge(ipc, 'install'),
    pictureInstall: installBridge(ipc, 'picture-install'),
    speechInstall: installBridge(ipc, 'speech-install'),
    setup: {
      ...installBridge(ipc, 'setup'),
      retry: () => ipc.invoke('ai-device:setup-retry'),
    },
  };
}

/** One family of install channels. */
export function installBridge<F extends InstallFamily>(
  ipc: WindowIpc,
  family: F,
): InstallBridge<FamilyState<F>> {
  // "speech-install" and "start" give "ai-device:speech-install-start". The casts only satisfy the
  // types; all arguments are still sent.
  const ask = (verb: string, ...args: unknown[]) =>
    ipc.invoke(`ai-device:${family}-${verb}` as InvokeChannel, ...(args as [])) as Promise<FamilyState<F>>;
  return {
    status: () => ask('status'),
    // Spreading keeps a call without packs free of arguments, rather than sending an undefined
    // one.
    start: (...chosen) => ask('start', ...chosen),
    cancel: () => ask('cancel'),
    // The cast names one family's channel for the compiler's sake; the text still carries the real
    // family.
    onChange: (hear) =>
      ipc.on(`ai-device:${family}-changed` as 'ai-device:install-changed', (state) =>
        hear(state as FamilyState<F>),
      ),
  };
}

/** Hears one request's chunks up to the null that ends them. Gives the function that stops it earlier. */
function hearChunks(
  ipc: WindowIpc,
  requestId: string,
  hear: (chunk: string | null) => void,
  ended: () => void,
): () => void {
  // One channel carries the chunks of all requests, so those with another id are passed over.
  // `stop` is set only after this call returns, so `on` must not deliver a chunk while it is
  // registering.
  const off = ipc.on('ai-device:chunk', (id, chunk) => {
    if (id !== requestId) return;
    // Cleans up before passing the null on, so the listener is gone even if `hear` throws.
    if (chunk === null) stop();
    hear(chunk);
  });
  // Can run twice for one request, for example on abort and again when the answer comes back with
  // another status, so `off` has to bear a second call.
  const stop = () => {
    off();
    ended();
  };
  return stop;
}
