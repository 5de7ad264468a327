// A picture that was drawn on this computer, as it stands in a page.
import { escapeHtml } from '#shared/text/escape-html.ts';

export interface PictureFigure {
  /** Of its file, in the page's folder of media. */
  name: string;
  alt: string;
  width: number;
  height: number;
  /** From it and the seed, the same picture can be drawn again. */
  description: string;
  seed: number;
  /** On a slide it fills its box. */
  deck: boolean;
}

const LONGEST_ALT = 160;
const LONGEST_BRIEF = 1200;

export function pictureFigureHtml({
  name,
  alt,
  width,
  height,
  description,
  seed,
  deck,
}: PictureFigure): string {
  const size = deck ? 'width:100%;height:100%;object-fit:cover' : 'width:100%;height:auto';
  const attributes = {
    src: `media/${name}`,
    alt: alt.slice(0, LONGEST_ALT),
    width,
    height,
    style: `${size};display:block;border-radius:12px`,
    'data-lx-gen': 1,
    'data-lx-gen-device': 1,
    'data-lx-brief': description.slice(0, LONGEST_BRIEF),
    'data-lx-gen-seed': seed,
  };
  const written = Object.entries(attributes).map(([key, value]) => `${key}="${escapeHtml(String(value))}"`);
  return `<figure class="lx-el-figure" style="margin:0"><img ${written.join(' ')}></figure>`;
}
