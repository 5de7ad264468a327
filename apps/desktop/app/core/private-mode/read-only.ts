// Whether the workspace on this computer may only be read, and why. Whoever changes files there asks first.
import { localWorkspaceBridge } from '../host/host.ts';
import { createLogger } from '../log/logger.ts';
import { createStore } from '../store.ts';
import { type PrivateModeRefusal, readPrivateModeRefusal } from './refusals.ts';

const log = createLogger('private-mode');

/** Null: everything may be changed. */
export const privateReadOnly = createStore<PrivateModeRefusal | null>(null);

export function setPrivateReadOnly(reason: PrivateModeRefusal | null): void {
  privateReadOnly.set(reason);
}

/** For the view of that workspace; in any other window there is nothing to watch. Gives the function that stops it. */
export function watchPrivateReadOnly(): () => void {
  const bridge = localWorkspaceBridge();
  if (!bridge?.isLocalContext) return () => {};
  bridge.status().then(
    ({ readOnly }) => setPrivateReadOnly(readPrivateModeRefusal(readOnly)),
    (error) => log.warn('status failed', error),
  );
  return bridge.onAccess?.((readOnly) => setPrivateReadOnly(readPrivateModeRefusal(readOnly))) ?? (() => {});
}
