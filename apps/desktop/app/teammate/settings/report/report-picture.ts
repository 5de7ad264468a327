// The picture of a report: of the screen, or from a file. It is drawn anew, so that nothing else of the file goes along.
import { dataAddressOf } from '../../../core/host/data-address.ts';
import { REPORT_LIMITS } from '../../model/stores/report-facts.ts';
import { shellInfo } from '../versions/shell-info.ts';
import { computerPicture } from './computer-facts.ts';

const MOST_PIXELS = 1600;

/** A data address; null when it stays too large. */
export async function reportPicture(file: Blob): Promise<string | null> {
  for (const attempt of [0, 1]) {
    const drawn = await redrawImage(file, { maxDim: MOST_PIXELS, type: redrawType(file.type, attempt) });
    if (drawn.size <= REPORT_LIMITS.screenshotBytes) return dataAddressOf(drawn);
  }
  return null;
}

/** A drawing is clearest as it is; a photo is smaller. */
function redrawType(type: string, attempt: number): string {
  return attempt === 0 ? type : 'image/jpeg';
}

/** The longer side has `maxDim` pixels at most. */
async function redrawImage(file: Blob, { maxDim, type }: { maxDim: number; type: string }): Promise<Blob> {
  const picture = await createImageBitmap(file);
  const scale = Math.min(1, maxDim / Math.max(picture.width, picture.height));
  const canvas = new OffscreenCanvas(
    Math.max(1, Math.round(picture.width * scale)),
    Math.max(1, Math.round(picture.height * scale)),
  );
  const drawing = canvas.getContext('2d')!;
  if (type === 'image/jpeg') {
    drawing.fillStyle = 'white';
    drawing.fillRect(0, 0, canvas.width, canvas.height);
  }
  drawing.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  return canvas.convertToBlob({ type, quality: 0.85 });
}

/** Of the page as it is drawn now; null where none can be taken. Fails when the person would rather not. */
export async function reportCapture(): Promise<string | null> {
  if (window.teammateW3) {
    const taken = await computerPicture();
    if (taken) return reportPicture(await (await fetch(taken)).blob());
  }
  if (shellInfo() || !navigator.mediaDevices?.getDisplayMedia) return null;
  const wanted = { video: true, preferCurrentTab: true };
  const stream = await navigator.mediaDevices.getDisplayMedia(wanted as DisplayMediaStreamOptions);
  try {
    return await reportPicture(await frameOf(stream));
  } finally {
    for (const track of stream.getTracks()) track.stop();
  }
}

async function frameOf(stream: MediaStream): Promise<Blob> {
  const film = document.createElement('video');
  film.muted = true;
  film.srcObject = stream;
  await film.play();
  const canvas = new OffscreenCanvas(film.videoWidth, film.videoHeight);
  canvas.getContext('2d')!.drawImage(film, 0, 0);
  return canvas.convertToBlob({ type: 'image/png' });
}

const PAINT_TAKES_MS = 120;

/** What has just been hidden is off the screen then, also in a window that draws nothing at the moment. */
export function nextPaint(): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, PAINT_TAKES_MS);
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        clearTimeout(timer);
        resolve();
      }),
    );
  });
}
