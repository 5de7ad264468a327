// Makes a picture small, and measures how much of it is not white: a blank one is no thumbnail.

export const NEAR_WHITE_CHANNEL = 245;
const SAMPLES = 4096;

export interface SmallPicture {
  /** A data URL. */
  jpeg: string;
  ink: number;
}

/** From 0 to 1. A picture that can't be read never counts as blank. */
export function inkFraction(
  context: Pick<CanvasRenderingContext2D, 'getImageData'>,
  width: number,
  height: number,
): number {
  const pixels = width * height;
  if (pixels <= 0) return 0;
  try {
    const { data } = context.getImageData(0, 0, width, height);
    const step = Math.max(1, Math.floor(pixels / SAMPLES));
    let inked = 0;
    for (let at = 0; at < pixels * 4; at += step * 4) {
      if (Math.min(data[at]!, data[at + 1]!, data[at + 2]!) < NEAR_WHITE_CHANNEL) inked++;
    }
    return inked / Math.ceil(pixels / step);
  } catch {
    return 1;
  }
}

/** On white, and never larger than it was. Null when it can't be done. */
export async function downscaleToJpeg(
  dataUrl: string,
  largestSide: number,
  quality: number,
): Promise<SmallPicture | null> {
  try {
    const picture = Object.assign(new Image(), { src: dataUrl });
    await picture.decode();
    const { naturalWidth, naturalHeight } = picture;
    if (!naturalWidth || !naturalHeight) return null;
    const scale = Math.min(1, largestSide / Math.max(naturalWidth, naturalHeight));
    const width = Math.max(1, Math.round(naturalWidth * scale));
    const height = Math.max(1, Math.round(naturalHeight * scale));
    const canvas = Object.assign(document.createElement('canvas'), { width, height });
    const context = canvas.getContext('2d', { willReadFrequently: true })!;
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, width, height);
    context.imageSmoothingQuality = 'high';
    context.drawImage(picture, 0, 0, width, height);
    return { jpeg: canvas.toDataURL('image/jpeg', quality), ink: inkFraction(context, width, height) };
  } catch {
    return null;
  }
}
