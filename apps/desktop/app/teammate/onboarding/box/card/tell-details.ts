// What happens on a result once it has landed: the matched words are inked, after a look at them from close by.
import { clamp, easeInOut, easeOut } from '../motion/curves.ts';
import type { Engine } from '../motion/engine.ts';

const ZOOM = 1.35;
const ZOOM_MS = 640;
const INK_MS = 420;
/** One that takes longer is done without. */
const TYPEFACE_WITHIN_MS = 500;

/** `media` holds a zoom layer with a page, whose matched words are marked. */
export async function inkWords(
  engine: Engine,
  media: HTMLElement,
  size: { w: number; mh: number },
  zoom: boolean,
): Promise<void> {
  const layer = media.querySelector<HTMLElement>('.tmb-mz');
  const page = layer?.querySelector<HTMLElement>('.tmb-pg');
  if (!layer || !page) return;
  // The words move once more when their typeface comes.
  await Promise.race([document.fonts.ready, new Promise((resolve) => setTimeout(resolve, TYPEFACE_WITHIN_MS))]);
  const bars = [...page.querySelectorAll<HTMLElement>('span.w')].map((word) => inkBar(page, word));
  const first = bars[0];
  if (!first) return;
  layer.append(...bars.map(({ el }) => el));
  if (zoom) {
    const { w, mh } = size;
    const tx = clamp(w / 2 - ZOOM * (first.left + first.width / 2), w - ZOOM * w, 0);
    const ty = clamp(mh / 2 - ZOOM * (first.top + first.height / 2), mh - ZOOM * mh, 0);
    await engine.tween(
      ZOOM_MS,
      (share) => {
        const scale = 1 + (ZOOM - 1) * share;
        layer.style.transform = `translate(${(tx * share).toFixed(2)}px,${(ty * share).toFixed(2)}px) scale(${scale.toFixed(4)})`;
      },
      easeInOut,
    );
  }
  await engine.tween(
    INK_MS,
    (share) => {
      for (const { el } of bars) el.style.transform = `scaleX(${share.toFixed(3)})`;
    },
    easeOut,
  );
}

interface InkBar {
  el: HTMLElement;
  left: number;
  top: number;
  width: number;
  height: number;
}

/** It grows from where its word begins. */
function inkBar(page: HTMLElement, word: HTMLElement): InkBar {
  const el = document.createElement('div');
  el.className = 'tmb-ink';
  const left = page.offsetLeft + word.offsetLeft - 2;
  const top = page.offsetTop + word.offsetTop + 1;
  const [width, height] = [word.offsetWidth + 4, word.offsetHeight - 2];
  const start = getComputedStyle(word).direction === 'rtl' ? 'right' : 'left';
  el.style.cssText = `left:${left}px;top:${top}px;width:${width}px;height:${height}px;transform:scaleX(0);transform-origin:${start} center`;
  return { el, left, top, width, height };
}
