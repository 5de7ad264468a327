// The faces of files, shared by whoever shows them: each delivery is drawn once.
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { createPreviewCache, type PreviewCache } from '../../transfer/previews/preview-cache.ts';
import { type DrawKind, draw, drawKind, type PreviewEntry } from './draw-preview.ts';

export type PreviewState =
  { is: 'none' } | { is: 'drawing' | 'failed'; kind: DrawKind } | { is: 'ready'; entry: PreviewEntry };

type Previews = PreviewCache<PreviewEntry>;

const MOST_KEPT = 16;
const log = createLogger('teammate');

/** Undefined where nobody shares any; null until the cache is there. */
const SharedPreviews = createContext<Previews | null | undefined>(undefined);

/** Another host has other deliveries: with another key, everything is drawn anew. */
export function PreviewProvider({ hostKey, children }: { hostKey: unknown; children: ReactNode }): ReactNode {
  const [previews, setPreviews] = useState<Previews | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the host.
  useEffect(() => {
    const made = createPreviewCache<PreviewEntry>(MOST_KEPT);
    setPreviews(made);
    return () => made.dispose();
  }, [hostKey]);
  return <SharedPreviews value={previews}>{children}</SharedPreviews>;
}

export function useReceivedPreview(file: ReceivedFile | null, host: TeammateHost): PreviewState {
  const previews = useContext(SharedPreviews);
  const kind = previews === undefined ? null : drawKind(file, host);
  const key = file?.deliveryId ? keyOf(file) : null;
  /** The cache may drop an entry that is still shown. */
  const [drawn, setDrawn] = useState<Drawn | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the file.
  useEffect(() => {
    if (!file || !kind || !previews || !key) return;
    let isLeft = false;
    const show = (entry: PreviewEntry | null): void => {
      if (!isLeft) setDrawn({ key, kind, previews, entry });
    };
    const known = previews.get(key);
    if (known) show(known);
    else void (previews.pending.get(key) ?? begin(previews, key, file, kind, host)).then(show);
    return () => {
      isLeft = true;
    };
  }, [key, kind, previews]);

  if (!kind || !key) return { is: 'none' };
  const isThis = drawn?.key === key && drawn.kind === kind && drawn.previews === previews;
  const entry = isThis ? drawn.entry : previews?.get(key);
  if (entry) return { is: 'ready', entry };
  return { is: isThis ? 'failed' : 'drawing', kind };
}

interface Drawn {
  key: string;
  kind: DrawKind;
  previews: Previews;
  entry: PreviewEntry | null;
}

/** The files of a set came in one delivery. */
function keyOf({ deliveryId, index }: ReceivedFile): string {
  return index === undefined ? deliveryId : `${deliveryId}#${index}`;
}

function begin(
  previews: Previews,
  key: string,
  file: ReceivedFile,
  kind: DrawKind,
  host: TeammateHost,
): Promise<PreviewEntry | null> {
  const drawing = drawOnce(key, file, kind, host).then((entry) => {
    if (entry) previews.set(key, entry);
    if (previews.pending.get(key) === drawing) previews.pending.delete(key);
    return entry;
  });
  previews.pending.set(key, drawing);
  return drawing;
}

/** Never fails: a file without a face is shown by its kind. */
async function drawOnce(
  key: string,
  file: ReceivedFile,
  kind: DrawKind,
  host: TeammateHost,
): Promise<PreviewEntry | null> {
  const about = { delivery: key.slice(0, 8), kind };
  const begun = performance.now();
  try {
    const entry = await draw(file, kind, host);
    if (log.isEnabled('debug')) {
      const ms = Math.round(performance.now() - begun);
      log.debug('[teammate-preview] drawn', { ...about, drawn: entry !== null, ms });
    }
    return entry;
  } catch (error) {
    const { message } = Object(error) as { message?: unknown };
    log.warn('[teammate-preview] could not draw', { ...about, message: String(message).slice(0, 120) });
    return null;
  }
}
