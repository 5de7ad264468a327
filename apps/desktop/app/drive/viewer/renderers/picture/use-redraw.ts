// Vyr draws a picture again. The old one stays in view until the new one has loaded.
import { useEffect, useState } from 'react';
import { guardAiCall } from '../../../../core/ai/ai-gate.ts';
import { announceFeatureUsed } from '../../../../core/engagement/feature-used.ts';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { ApiError } from '../../../../core/service/api-client.ts';
import { useIsShown } from '../../../../core/service/use-is-shown.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { redrawImage } from '../../image-editor/image-requests.ts';
import { notePictureWritten, pictureAddress } from './picture-revisions.ts';

export interface Redraw {
  redraw(): void;
  isBusy: boolean;
  /** How many new pictures have come. */
  landings: number;
  /** One has just come. */
  hasLanded: boolean;
}

const NOTE_MS = 4000;
const MODE = 'redraw';
const log = createLogger('viewer');

export function useRedraw(key: string, onLanded: (key: string) => void): Redraw {
  const { t } = useTranslation();
  const [state, setState] = useState<'idle' | 'busy' | 'landed'>('idle');
  const [landings, setLandings] = useState(0);
  const isShown = useIsShown();
  useEffect(() => {
    if (state !== 'landed') return;
    const leaving = setTimeout(() => setState('idle'), NOTE_MS);
    // A redraw begun while the note still stands cancels its timer, which would otherwise set the
    // busy state back to idle.
    return () => clearTimeout(leaving);
  }, [state]);

  const redraw = async (): Promise<void> => {
    // When the gate answers true, nothing has started here yet; the callback it was given runs the
    // whole redraw from the top, gate included.
    if (guardAiCall('image-gen.draw', () => void redraw())) return;
    setState('busy');
    announceFeatureUsed('images');
    const started = performance.now();
    const taken = (): number => Math.round(performance.now() - started);
    try {
      const drawn = (await redrawImage(key)).key;
      // The address is counted up first, so that the picture loaded here is the very one the
      // viewer will show next. Waiting for decode keeps the old one in view until then, and a
      // picture that can't be decoded counts as a failure.
      notePictureWritten(drawn);
      await Object.assign(new Image(), { src: pictureAddress(drawn) }).decode();
      log.debug('[image-regen] landed', { mode: MODE, ms: taken() });
      // The revision stays noted even if the viewer has gone; only its state is left alone.
      if (!isShown()) return;
      setLandings((count) => count + 1);
      setState('landed');
      onLanded(drawn);
    } catch (error) {
      // Anything but an ApiError is logged with status 0. The service's own message is shown for a
      // 400 alone, every other failure gets the general words.
      const { status, data } = error instanceof ApiError ? error : { status: 0, data: null };
      log.warn('[image-regen] failed', { mode: MODE, status, ms: taken() });
      const own = status === 400 && (data as { message?: unknown } | null)?.message;
      showToast(typeof own === 'string' && own ? own : t('imageRegen.failed'), {
        kind: 'error',
        code: 'redraw_failed',
      });
      setState('idle');
    }
  };
  return { redraw: () => void redraw(), isBusy: state === 'busy', hasLanded: state === 'landed', landings };
}
