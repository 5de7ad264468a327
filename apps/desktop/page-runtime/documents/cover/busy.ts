/** Lies over the band while its picture is on its way, and tells how long that has taken. */
import { h, tkRoot } from '../../core/tool-kit/tool-elements.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { defineToolCss, tkCss } from '../../core/tool-kit/tool-styles.ts';
import { docCoverRect } from './band.ts';

export type BusyKind = 'draw' | 'upload';

export interface CoverBusy {
  kind: BusyKind;
  /** What is being drawn; empty for an upload. */
  brief: string;
  place(): void;
  end(): void;
}

/**
 * Puts the overlay on the page at once and returns its handle. The caller has to call place()
 * whenever the band may have moved, and end() when the wait is over; nothing here ends it by
 * itself.
 */
export function showBusy(brief: string, kind: BusyKind): CoverBusy {
  defineToolCss('doc-cover-busy', LOOK);
  const el = tkRoot('lxk-cover-busy', 'doc-cover-busy');
  el.setAttribute('role', 'status');
  el.setAttribute('aria-live', 'polite');
  const time = h('span', 'lxk-cover-time');
  // The element is a live region, so without this the changing seconds could be read out again and
  // again.
  time.setAttribute('aria-hidden', 'true');
  const words = tr(`toolDialogs.docCover.${kind === 'upload' ? 'uploading' : 'drawing'}`);
  el.append(h('span', 'lxk-cover-light'), h('span', 'lxk-cover-dot'), h('span', '', words), time);
  document.body.append(el);
  const began = performance.now();
  const timer = setInterval(() => {
    // Taken from the clock instead of counting ticks, so a delayed timer still shows the right
    // time. The first seconds stay blank: 2400 ms rounds to 2 and shows nothing, 3000 ms shows 3s.
    const seconds = Math.round((performance.now() - began) / 1000);
    time.textContent = seconds >= 3 ? `· ${seconds}s` : '';
  }, 1000);
  const busy: CoverBusy = {
    kind,
    brief,
    place() {
      const band = docCoverRect();
      // With no band to cover, the overlay is hidden but not ended: its clock runs on, and a later
      // call can show it again.
      tkCss(el, { display: band ? null : 'none' });
      if (!band) return;
      const { left, top, width, height } = band;
      const px = (length: number) => `${Math.round(length)}px`;
      tkCss(el, { left: px(left), top: px(top), width: px(width), height: px(height) });
    },
    end() {
      // Removing the element alone would leave the timer running and writing to it.
      clearInterval(timer);
      el.remove();
    },
  };
  // Placed once before it is returned, so it doesn't wait for the next scroll or resize.
  busy.place();
  return busy;
}

const LOOK = `
.lxk-cover-busy {
  position: fixed;
  z-index: 2147483602;
  display: flex;
  align-items: center;
  justify-content: center;
  gap: 8px;
  overflow: hidden;
  background: #1c232173;
  color: #fff;
  font-weight: 500;
}
.lxk-cover-dot { width: 8px; height: 8px; border-radius: 50%; background: #fff; }
.lxk-cover-time { min-width: 40px; font-variant-numeric: tabular-nums; }
.lxk-cover-light { position: absolute; inset: 0; background: linear-gradient(100deg, transparent 30%, #ffffff40, transparent 70%); animation: lxk-cover-sweep 1.8s linear infinite; }
@keyframes lxk-cover-sweep { from { transform: translateX(-100%); } to { transform: translateX(100%); } }
@media (prefers-reduced-motion: reduce) { .lxk-cover-light { animation: none; } }
`;
