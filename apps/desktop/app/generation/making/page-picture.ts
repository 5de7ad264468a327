// Draws the picture of a page that was made here, and puts it there once the page is saved. The page is whole without it.
import { createLogger } from '../../core/log/logger.ts';
import { type DrawnPicture, drawOnDevice, isDrawn, namedPicture, savePicture } from '../pictures/draw.ts';
import { pictureFigureHtml } from '../pictures/figure.ts';
import type { PrivateMakeDeps, PrivateMakeProgress } from './extension.ts';

export type NamedPicture = ReturnType<typeof namedPicture>;

const log = createLogger('private-create');

/** Null when there is none. Nothing is said about that. */
export async function drawPagePicture(
  place: string,
  title: string,
  request: string,
  { locale, signal }: PrivateMakeDeps,
  onProgress: (progress: PrivateMakeProgress) => void,
): Promise<NamedPicture | null> {
  const began = Date.now();
  const wanted = { request: `${title}. ${request}`.slice(0, 1200), kind: 'any', place, page: title } as const;
  const drawn = await drawOnDevice(
    { ...wanted, language: locale },
    { signal, onEvent: (event) => tellOfDrawing(event, onProgress) },
  ).catch((): DrawnPicture | null => null);
  if (!drawn || !isDrawn(drawn)) {
    log.info('[private-create] page picture skipped', (drawn && 'error' in drawn && drawn.error) || 'none');
    return null;
  }
  log.info('[private-create] page picture', place, Date.now() - began);
  return namedPicture(drawn, title);
}

/** `put` answers the page with the picture's figure in it, or nothing when it has no place for one. */
export async function placePagePicture(
  path: string,
  folderPath: string,
  { name, drawn }: NamedPicture,
  put: (html: string, figure: string) => string | null,
): Promise<void> {
  const { alt, width, height, seed } = drawn;
  const figure = pictureFigureHtml({ name, alt, width, height, description: alt, seed, deck: false });
  let isStored = false;
  try {
    // Somebody may be writing in the page already: their words stay, and the picture is put into the page as it is then.
    for (let tries = 0; tries < TRIES; tries++) {
      const page = await window.veskarune.readFile(path);
      const html = page.success && page.content ? put(page.content, figure) : null;
      if (!html) return;
      if (!isStored) await savePicture(`${folderPath}/media/${name}`, drawn.png);
      isStored = true;
      const written = await window.veskarune.writeFile(path, html, page.revision);
      if (written.success) return;
    }
    throw new Error('the page is being written');
  } catch (error) {
    log.warn('[private-create] page picture not placed', String(error).slice(0, 120));
  }
}

export function tellOfDrawing(
  { phase, step, steps }: Record<string, unknown>,
  onProgress: (progress: PrivateMakeProgress) => void,
): void {
  if (phase === 'drawing') onProgress({ step: 'drawing', done: Number(step) || 0, total: Number(steps) || 0 });
}

const TRIES = 3;
