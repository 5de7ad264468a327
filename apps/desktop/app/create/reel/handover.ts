// The sheets of the reel become the designs to choose from, in one movement: the picture of the reel stays until the designs can
// be seen in their new places.
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { createLogger } from '../../core/log/logger.ts';
import './handover.css';
import { pause } from '../../core/pause.ts';

export const HANDOVER_CAP_MS = 700;

const log = createLogger('design-handover');

/** False: `update` has not run, and the caller runs it plainly. */
export async function handOverDirections(
  update: () => void,
  capMs: number = HANDOVER_CAP_MS,
): Promise<boolean> {
  if (!canHandOver()) return false;
  const root = document.documentElement;
  const takeNames = nameTheColumn();
  root.setAttribute(ATTR, '');
  const end = () => {
    root.removeAttribute(ATTR);
    takeNames();
  };
  let hasRun = false;
  try {
    const transition = document.startViewTransition(async () => {
      const since = performance.now();
      hasRun = true;
      update();
      const painted = await untilPainted(since + capMs);
      const waited = Math.round(performance.now() - since);
      log.debug('[design-handover] directions captured', { waited, painted });
    });
    transition.ready.catch(() => {});
    transition.finished.then(end, end);
    await transition.updateCallbackDone.catch(() => {});
    return true;
  } catch (error) {
    const about = { ran: hasRun, error: String(error).slice(0, 120) };
    log.warn('[design-handover] view transition failed — handing over plainly', about);
    end();
    return hasRun;
  }
}

/** The cards above the reel move as a whole. Answers how to take their names away. */
export function nameTheColumn(): () => void {
  const card = document.querySelector('[data-testid="gen-stream-card-search"]');
  const column = [...(card?.parentElement?.children ?? [])];
  const named = column
    .slice(0, Math.max(0, column.indexOf(card!)))
    .filter(
      (other): other is HTMLElement =>
        other.matches('.gss-card') && other.getBoundingClientRect().bottom >= -window.innerHeight,
    );
  for (const [at, { style }] of named.entries()) style.setProperty('view-transition-name', `gs-prior-${at}`);
  return () => {
    for (const { style } of named) style.removeProperty('view-transition-name');
  };
}

/** All designs to choose from show their pages. */
export function directionsPainted(): boolean {
  const picker = document.querySelector('[data-testid="template-kit-picker"]');
  picker?.setAttribute('data-handed', '');
  const frames = [
    ...(picker?.querySelectorAll<HTMLElement>('.kd-dirs-live .kd-frame, .tb-pin .kd-frame') ?? []),
  ];
  return frames.length > 0 && frames.every(({ dataset }) => dataset.loaded === '1');
}

const ATTR = 'data-lx-handover';
const LOOK_EVERY_MS = 16;

function canHandOver(): boolean {
  return typeof document.startViewTransition === 'function' && !document.hidden && !prefersReducedMotion();
}

/** No frames are drawn meanwhile, so there are none to wait for. */
async function untilPainted(until: number): Promise<boolean> {
  while (!directionsPainted()) {
    if (performance.now() >= until) return false;
    await pause(LOOK_EVERY_MS);
  }
  return true;
}
