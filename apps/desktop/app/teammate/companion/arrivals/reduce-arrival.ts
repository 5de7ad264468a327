// What is seen of a file while it comes.
import type { ArrivalEvent } from './bus.ts';

export type ArrivalKind = 'number' | 'set' | 'image' | 'pdf' | 'text' | 'other';

export type ArrivalPreview = { kind: 'image'; dataUrl: string } | { kind: 'text'; text: string };

export interface ArrivalState {
  /**
   * A header leads from waiting to unfolding, and a paint to painting, also straight from waiting.
   * The last two phases are final.
   */
  phase: 'waiting' | 'unfolding' | 'painting' | 'landed' | 'failed';
  kind: ArrivalKind;
  /** How many files. */
  entries: number;
  /** From 0 to 1, which it reaches once all is proven. */
  progress: number;
  /** By the file's place in a set. */
  previews: Readonly<Record<number, ArrivalPreview>>;
  /**
   * The time of the first paint stands in where no header came before it.
   */
  headerAt: number | null;
  firstPaintAt: number | null;
}

export const WAITING: ArrivalState = {
  phase: 'waiting',
  kind: 'other',
  entries: 0,
  progress: 0,
  previews: {},
  headerAt: null,
  firstPaintAt: null,
};

/**
 * SVG isn't among these, so an image/svg+xml file becomes "other".
 */
const PICTURES = /^image\/(?:jpeg|png|webp|gif|avif|heic|heif)$/;

/**
 * The order decides: an answer is a number whatever its media type, and several files are a set
 * whatever theirs. Case and parameters don't count, so "Application/PDF; x=1" is a pdf.
 */
export function kindOf(mediaType: string, entries: number, deliveryKind: string): ArrivalKind {
  if (deliveryKind === 'answer') return 'number';
  if (entries > 1 || deliveryKind === 'bundle') return 'set';
  const type = mediaType.toLowerCase().split(';')[0]!.trim();
  if (PICTURES.test(type)) return 'image';
  if (type === 'application/pdf') return 'pdf';
  return type.startsWith('text/') || type === 'application/json' ? 'text' : 'other';
}

/** What has landed or failed stays so. */
export function reduceArrival(state: ArrivalState, event: ArrivalEvent): ArrivalState {
  if (state.phase === 'landed' || state.phase === 'failed') return state;
  switch (event.is) {
    case 'header': {
      // A header that comes after a paint changes nothing, so the kind and count learned from
      // paints stay.
      if (state.phase !== 'waiting') return state;
      const { type, entries, kind, at } = event;
      return {
        ...state,
        phase: 'unfolding',
        kind: kindOf(type, entries, kind),
        entries: Math.max(1, entries),
        headerAt: at,
      };
    }
    case 'paint':
      return painted(state, event);
    case 'verified':
      return { ...state, phase: 'landed', progress: 1 };
    case 'failed':
      // Bytes that failed are no longer shown, while the progress stays where it stopped.
      return { ...state, phase: 'failed', previews: {} };
  }
}

/**
 * Neither the count nor the progress ever sinks here. With 3 files announced, a paint of entry 0
 * leaves 3; with 1 announced, a paint of entry 2 makes it 3 and the kind a set. An unknown total
 * of 0 leaves the progress as it was, which also avoids dividing by zero.
 */
function painted(state: ArrivalState, { paint, at }: Extract<ArrivalEvent, { is: 'paint' }>): ArrivalState {
  const { entry, bytes, total, type } = paint;
  const preview = previewOf(paint);
  const known = state.phase === 'waiting' ? kindOf(type, 1, 'file') : state.kind;
  const kind = entry > 0 ? 'set' : known;
  const entries = Math.max(1, state.entries, kind === 'set' ? entry + 1 : 0);
  return {
    phase: 'painting',
    kind,
    entries,
    progress: total > 0 ? Math.max(state.progress, Math.min(0.99, bytes / total)) : state.progress,
    previews: preview ? { ...state.previews, [entry]: preview } : state.previews,
    headerAt: state.headerAt ?? at,
    firstPaintAt: state.firstPaintAt ?? at,
  };
}

/**
 * Null means that the paint brings only progress, and the earlier preview stays. The painter sends
 * a text's first lines just once, so they would vanish with the next paint otherwise.
 */
function previewOf({
  kind,
  dataUrl,
  text,
}: Extract<ArrivalEvent, { is: 'paint' }>['paint']): ArrivalPreview | null {
  if (kind === 'image') return dataUrl ? { kind, dataUrl } : null;
  return text ? { kind, text } : null;
}
