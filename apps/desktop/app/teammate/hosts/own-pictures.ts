// What a file of this computer looks like, drawn in the window: the picture itself, the first page, or a moment of a film.
import type { AgentFile } from '#shared/shell/teammate-agent.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { previewKind } from '../transfer/previews/preview-kind.ts';

/** The longer side in pixels. */
const SIDES = { tile: 320, card: 640, large: 1600 };
/** More would hold up whoever is typing. */
const AT_ONCE = 2;
const FILM_MS = 8000;
/** Films often begin in the dark. */
const FILM_START_S = 1;

/** As a data address; null for a file that has no picture. */
export function ownPicture(file: AgentFile, size = 'tile', atS?: number): Promise<string | null> {
  const side = SIDES[size as keyof typeof SIDES] ?? SIDES.tile;
  return inTurn(async () => {
    if (kindFamily(file.type, file.name) === 'video') return filmPicture(file.url, side, atS);
    const kind = previewKind(file.type, file.name, file.size);
    if (kind !== 'image' && kind !== 'pdf') return null;
    const answer = await fetch(file.url);
    if (!answer.ok) return null;
    const bytes = await answer.blob();
    return kind === 'pdf' ? firstPage(bytes, side) : picture(bytes, side);
  });
}

async function picture(bytes: Blob, side: number): Promise<string> {
  const bitmap = await createImageBitmap(bytes);
  try {
    return drawn(bitmap, bitmap.width, bitmap.height, side);
  } finally {
    bitmap.close();
  }
}

async function firstPage(bytes: Blob, side: number): Promise<string> {
  const [{ openPdf, closePdf }, { drawPage }] = await Promise.all([
    import('../pdf/open-pdf.ts'),
    import('../pdf/draw-page.ts'),
  ]);
  const pdf = await openPdf(await bytes.arrayBuffer());
  try {
    const canvas = document.createElement('canvas');
    await drawPage(pdf, 1, canvas, { width: side, height: side });
    return addressOf(canvas);
  } finally {
    await closePdf(pdf);
  }
}

async function filmPicture(url: string, side: number, atS?: number): Promise<string | null> {
  const film = document.createElement('video');
  film.muted = true;
  film.preload = 'auto';
  film.src = url;
  try {
    await told(film, 'loadeddata');
    film.currentTime = atS ?? Math.min(FILM_START_S, film.duration / 2 || 0);
    await told(film, 'seeked');
    return film.videoWidth ? drawn(film, film.videoWidth, film.videoHeight, side) : null;
  } finally {
    film.removeAttribute('src');
    film.load();
  }
}

function told(film: HTMLVideoElement, event: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const signal = AbortSignal.timeout(FILM_MS);
    film.addEventListener(event, () => resolve(), { once: true });
    film.addEventListener('error', () => reject(new Error('the film can’t be played')), { once: true });
    signal.addEventListener('abort', () => reject(new Error('the film takes too long')));
  });
}

function drawn(source: CanvasImageSource, width: number, height: number, side: number): string {
  const scale = Math.min(1, side / Math.max(width, height));
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(source, 0, 0, canvas.width, canvas.height);
  return addressOf(canvas);
}

/** The canvas is empty afterwards: pages take much memory. */
function addressOf(canvas: HTMLCanvasElement): string {
  const address = canvas.toDataURL('image/webp', 0.82);
  canvas.width = 0;
  return address;
}

let running = 0;
const waiting: (() => void)[] = [];

/** What was asked for last is on the screen now, and comes first. */
async function inTurn<Answer>(work: () => Promise<Answer>): Promise<Answer> {
  if (running >= AT_ONCE) await new Promise<void>((go) => waiting.push(go));
  else running++;
  try {
    return await work();
  } finally {
    const next = waiting.pop();
    if (next) next();
    else running--;
  }
}
