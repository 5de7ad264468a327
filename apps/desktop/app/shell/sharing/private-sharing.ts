// Private sharing as the shell hands it out: whatever reads the workspace's files finds the last words of the open page in
// them, and nothing is sent or replaced while those can't be saved.
import type { PrivateShareBridge, ShareAnswer } from '#shared/shell/private-share.ts';
import { isLocalContext, localWorkspaceBridge } from '../../core/host/host.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';

let handedOut: PrivateShareBridge | null = null;

/** Null outside the workspace on this computer. Otherwise always the same. */
export function privateShareBridge(): PrivateShareBridge | null {
  if (!isLocalContext()) return null;
  const bridge = localWorkspaceBridge()?.privateShare;
  if (bridge) handedOut ??= afterSaving(bridge);
  return handedOut;
}

const UNSAVED: ShareAnswer = { ok: false, error: 'unsaved' };

function afterSaving(bridge: PrivateShareBridge): PrivateShareBridge {
  const onlySaved = async (of: string | undefined, work: () => Promise<ShareAnswer>) =>
    (await flushPendingSave({ of })) ? work() : UNSAVED;
  const withLastWords = async <T>(of: string | undefined, work: () => Promise<T>) => {
    await flushPendingSave({ of });
    return work();
  };
  return {
    prepare: (request) => withLastWords(request.key, () => bridge.prepare(request)),
    status: (key) => withLastWords(key, () => bridge.status(key)),
    review: (request) => withLastWords(undefined, () => bridge.review(request)),
    send: (request) => onlySaved(request.key, () => bridge.send(request)),
    update: (key) => onlySaved(key, () => bridge.update(key)),
    reply: (request) => onlySaved(request.key, () => bridge.reply(request)),
    apply: (request) => onlySaved(undefined, () => bridge.apply(request)),
    lookup: (request) => bridge.lookup(request),
    landed: () => bridge.landed(),
    stop: (key) => bridge.stop(key),
    onChanged: (hear) => bridge.onChanged(hear),
  };
}
