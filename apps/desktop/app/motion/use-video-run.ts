// Whoever opens an explainer to watch it hears the words that are written: the service speaks again what has changed.
import { useEffect, useRef } from 'react';
import { announceFeatureUsed } from '../core/engagement/feature-used.ts';
import { showToast } from '../core/kit/notices/notices.ts';
import { createLogger } from '../core/log/logger.ts';
import { ApiError } from '../core/service/api-client.ts';
import { ask } from '../core/service/ask.ts';
import { useIsShown } from '../core/service/use-is-shown.ts';
import { translateStandalone as t } from '../core/words/translate.ts';

export interface VideoRunInputs {
  /** The service makes explainers. */
  available: boolean;
  /** The open file is one, and is being watched. */
  isPreviewedExplainer: boolean;
  filePath: string | null;
  /** Writes what is still to be saved of the open file. */
  flushSave(): Promise<unknown>;
  /** Called only while the path is still the open file. */
  reloadOpenFile(path: string): void;
}

const log = createLogger('motion');
const underWay = new Map<string, Promise<boolean>>();
let save: (filePath: string) => Promise<unknown> = async () => {};

/** `flush` writes what is still to be saved of a file. */
export function installVoices(flush: typeof save): void {
  save = flush;
}

/** For whoever has a film made: it holds the words that are written now. */
export async function speakFirst(filePath: string): Promise<void> {
  await revoice(filePath, () => save(filePath));
}

export function useVideoRun(inputs: VideoRunInputs): void {
  const { available, isPreviewedExplainer, filePath } = inputs;
  const latest = useRef(inputs);
  latest.current = inputs;
  const isShown = useIsShown();
  const awaited = useRef<Promise<boolean> | null>(null);
  useEffect(() => {
    if (!available || !isPreviewedExplainer || !filePath) return;
    const speaking = revoice(filePath, latest.current.flushSave);
    if (speaking === awaited.current) return;
    awaited.current = speaking;
    void speaking.then((hasChanged) => {
      if (hasChanged && isShown() && latest.current.filePath === filePath)
        latest.current.reloadOpenFile(filePath);
    });
  }, [available, isPreviewedExplainer, filePath, isShown]);
}

/** True when the explainer has changed. Never fails. Whoever comes while it is being spoken anew waits for the same answer. */
export function revoice(filePath: string, flushSave: () => Promise<unknown>): Promise<boolean> {
  const running = underWay.get(filePath);
  if (running) return running;
  const speaking = speakAnew(filePath, flushSave);
  underWay.set(filePath, speaking);
  return speaking;
}

async function speakAnew(filePath: string, flushSave: () => Promise<unknown>): Promise<boolean> {
  try {
    await flushSave().catch(() => log.warn('[motion-revoice] save flush failed — asking anyway'));
    const answer = await ask('POST /motion/revoice', {}, { body: { filePath }, noRetry: true });
    if (!answer?.revoiced?.length) return false;
    announceFeatureUsed('video-edit');
    showToast(t('motion.revoiced'), { kind: 'success' });
    return true;
  } catch (error) {
    const status = error instanceof ApiError ? error.status : 0;
    log.warn('[motion-revoice] preview check failed', status);
    if (status === 429) showToast(t('motion.revoiceLimit'), { kind: 'info' });
    else if (status !== 403 && status !== 404) showToast(t('motion.revoiceFailed'), { kind: 'info' });
    return false;
  } finally {
    underWay.delete(filePath);
  }
}
