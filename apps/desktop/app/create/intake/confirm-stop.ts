// Asks whether something that is being made is really to be stopped. Whoever presses on keeps it going.
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import type { Translate } from '../../core/words/translate.ts';

export type StoppedKind = 'page' | 'edit' | 'video' | 'images' | 'audio';

const WORDS: Readonly<Record<StoppedKind, [title: string, body: string]>> = {
  page: ['genStream.stopConfirm.page.title', 'genStream.stopConfirm.page.body'],
  edit: ['genStream.stopConfirm.edit.title', 'genStream.stopConfirm.edit.body'],
  video: ['genStream.stopConfirm.video.title', 'genStream.stopConfirm.video.body'],
  images: ['genStream.stopConfirm.images.title', 'genStream.stopConfirm.images.body'],
  audio: ['genStream.stopConfirm.audio.title', 'genStream.stopConfirm.audio.body'],
};

/** True to stop it. The question goes with `signal`, as when it is finished meanwhile. */
export async function confirmStopGeneration(
  t: Translate,
  { kind, signal }: { kind: string; signal?: AbortSignal },
): Promise<boolean> {
  const [title, body] = Object.hasOwn(WORDS, kind) ? WORDS[kind as StoppedKind] : WORDS.page;
  const isSure = await showConfirmOverlay(t(body), {
    title: t(title),
    danger: true,
    initialFocus: 'cancel',
    testId: 'gen-stop-confirm',
    signal,
    confirmLabel: t('genStream.stopConfirm.stop'),
    cancelLabel: t('genStream.stopConfirm.continue'),
  });
  return isSure && !signal?.aborted;
}
