// Draws a picture of a page again on this computer: with a change that the person asks for, or as another try.
import { parentOf } from '#shared/files/drive-path.ts';
import { drawOnDevice, isDrawn, namedPicture, type PictureRequest, savePicture } from './draw.ts';

export interface OldPicture {
  /** In the workspace. */
  key: string;
  /** As the page writes it. */
  src: string;
  width: number;
  height: number;
  style: string;
  /** What it was drawn from, when that is known. */
  brief: string;
  alt: string;
  change?: string;
  language: string;
}

const MOST_SEED = 2 ** 31;

/** Fails when the new picture can't be stored. The old one stays where it is. */
export async function redrawOnDevice(picture: OldPicture): Promise<{ src: string } | { error: string }> {
  const { key, src, brief, alt } = picture;
  const change = picture.change?.trim() ?? '';
  const base = brief.trim() || alt.trim();
  const drawn = await drawOnDevice(requestFor(picture, base, change));
  if (!isDrawn(drawn)) return drawn;
  const { name } = namedPicture(drawn, base || change);
  const folder = parentOf(key);
  await savePicture(folder ? `${folder}/${name}` : name, drawn.png);
  return { src: src.slice(0, src.lastIndexOf('/') + 1) + name };
}

function requestFor(picture: OldPicture, base: string, change: string): PictureRequest {
  const { width, height, style, brief, language } = picture;
  const place = redrawPlace(width, height, style);
  if (change) return { request: `${base && `${base}. `}Change: ${change}`, place, kind: 'any', language };
  if (!brief.trim()) return { request: base || 'a picture', place, kind: 'any', language };
  const seed = Math.floor(Math.random() * MOST_SEED);
  return { request: base, description: brief, seed, place, language };
}

/** The place whose shape is the closest. */
export function redrawPlace(width: number, height: number, style: string): string {
  if (/(?:^|;)\s*position\s*:\s*absolute/i.test(style) && /(?:^|;)\s*inset\s*:/i.test(style))
    return 'background';
  const shape = width > 0 && height > 0 ? width / height : 4 / 3;
  if (shape > 2) return 'banner';
  if (shape > 1.15) return 'picture';
  return shape < 0.87 ? 'tall' : 'square';
}
