/**
 * Shows an element at another place while the person drags it. The page's markup knows nothing of it: whatever reads or
 * saves the page meanwhile finds the element where it was.
 */
export interface ShownMove {
  /** So many pixels of the screen away from where it stands. */
  to(dx: number, dy: number): void;
  end(): void;
}

export function showMoved(el: Element): ShownMove {
  const scale = drawnScale(el.parentElement);
  // Words in a line can only be moved as a box of their own.
  const asBox = flowsInLine(el) ? { display: 'inline-block' } : {};
  let shown: Animation | null = null;
  return {
    to(dx, dy) {
      const translate = `${dx / scale}px ${dy / scale}px`;
      const frames = [translate, translate].map((translate) => ({ ...asBox, translate }));
      if (shown) {
        (shown.effect as KeyframeEffect).setKeyframes(frames);
        return;
      }
      shown = el.animate(frames, { duration: 1, fill: 'both', composite: 'add' });
      shown.pause();
    },
    end() {
      shown?.cancel();
      shown = null;
    },
  };
}

/** A word or a link in a line of text. Pictures and fields in a line are boxes already. */
export function flowsInLine(el: Element): boolean {
  return getComputedStyle(el).display === 'inline' && !el.matches(DRAWN_AS_BOX);
}

/** Pixels of the screen for each pixel of the page inside an element. */
export function drawnScale(el: Element | null): number {
  if (!(el instanceof HTMLElement) || !el.offsetWidth) return 1;
  const scale = el.getBoundingClientRect().width / el.offsetWidth;
  return scale > 0 && Math.abs(scale - 1) > 0.01 ? scale : 1;
}

/** A way on the screen, as the element's transform must say it: a page's styles may turn or mirror the element around that. */
export function inOwnAxes(el: Element, dx: number, dy: number): { x: number; y: number } {
  const { rotate, scale } = getComputedStyle(el);
  const drawn = drawnScale(el.parentElement);
  const [across = 1, down = across] = scale === 'none' ? [] : scale.split(' ').map(Number);
  const turn = /^-?[\d.]+deg$/.test(rotate) ? (parseFloat(rotate) * Math.PI) / 180 : 0;
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  return {
    x: (dx * cos + dy * sin) / drawn / (across || 1),
    y: (dy * cos - dx * sin) / drawn / (down || 1),
  };
}

const DRAWN_AS_BOX = 'img, svg, video, audio, canvas, iframe, embed, object, input, select, textarea, button';
