// Brings a loaded page to rest, step by step. None of the steps can fail an export: what can't be settled is exported as
// it stands.
import type { SettleReport } from '#shared/exports/capture-routines.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { type ExportLog, errLine } from './export-log.ts';
import type { ExportSurface } from './export-window.ts';

/**
 * The longest wait for the network. After these eight seconds the export goes on with what has
 * arrived.
 */
export const NETWORK_IDLE_MS = 8000;
const QUIET_MS = 250;
/** What a page without scripts asks for after it has loaded, it does as it is laid out for its paper. */
const STILL_QUIET_MS = 50;
export const SETTLE_MS = 150;

/** Folded sections, and no menus. */
export const PRINT_EXPAND_SELECTOR =
  'details:not([open]), [aria-expanded="false"][aria-controls]:not([aria-haspopup], [role="combobox"], nav *, header *)';
export const PRINT_TABPANEL_SELECTOR = '[role="tabpanel"], [data-lx-doc-tab], [data-lx-sheet-tab]';
/**
 * Marked `link` and `style` elements are excepted: taking them out would change how the rest of
 * the page looks.
 */
export const EXPORT_STRIP_SELECTOR = [
  `[${OVERLAY_ATTR}]:not(link, style)`,
  '[data-lumivex-notes]',
  '[data-lx-skip]',
  'nav[data-lx-doc-nav]',
  '.lxp-controls',
].join(', ');

/**
 * Made once, when the module loads. The function stands at the end of the file, which works
 * because function declarations are hoisted.
 */
export const PRINT_MOTION_CSS = printMotionCss();

/**
 * The order matters: movement is cut short first, then files, fonts, media and formulas are waited
 * for, and only then is the page changed for print. Each step catches its own failure, so the next
 * one still runs.
 */
export async function settleLoadedPage(
  surface: ExportSurface,
  { paginated }: { paginated: boolean },
  log: ExportLog,
): Promise<void> {
  await surface.addStyle(PRINT_MOTION_CSS).catch(() => {});
  // If the page can't tell, it counts as moving and gets the longer waits: 250 ms of quiet and a
  // pause of 150 ms, in place of 50 ms and no pause.
  const isStill = await surface.evaluate('isStill').catch(() => false);
  await surface
    .waitForNetworkIdle(NETWORK_IDLE_MS, isStill ? STILL_QUIET_MS : QUIET_MS)
    .catch(() => log.debug('[page-export] network never went idle — capturing anyway'));
  await surface.evaluate('fontsReady').catch(() => {});
  await surface
    .evaluate('settleMedia')
    .catch((error) => log.debug(errLine(error, '[page-export] media settle')));
  await settleMath(surface, log);
  if (!isStill) await surface.wait(SETTLE_MS);
  await settleForPrint(surface, paginated, log);
}

export async function settleMath(surface: ExportSurface, log: ExportLog): Promise<void> {
  await surface.evaluate('settleMathInPage').catch((error) => {
    const text = error instanceof Error ? error.message : String(error);
    log.debug(`[page-export] math settle incomplete: ${text.slice(0, 120)}`);
  });
}

/**
 * The selectors travel as arguments because the routine runs in the page, where this module's
 * constants don't exist. Only paginated exports ask for unpinning.
 */
export async function settleForPrint(
  surface: ExportSurface,
  paginated: boolean,
  log: ExportLog,
): Promise<void> {
  try {
    const report = counts(
      await surface.evaluate('settleForPrintInPage', {
        expandSelector: PRINT_EXPAND_SELECTOR,
        tabPanelSelector: PRINT_TABPANEL_SELECTOR,
        stripSelector: EXPORT_STRIP_SELECTOR,
        unpin: paginated,
      }),
    );
    // This is a warning and not a debug line, since the file may then show something that the page
    // keeps hidden.
    if (report.forced > 0)
      log.warn(
        `[page-export] ${report.forced} element(s) were still invisible at capture time and were forced visible — the page hides content by a route the renderer does not model`,
      );
    if (log.isLevelEnabled('debug'))
      log.debug(
        `[page-export] settle stripped=${report.stripped} animations=${report.finished} expanded=${report.expanded} unclipped=${report.unclipped} unpinned=${report.unpinned} forced=${report.forced}`,
      );
  } catch (error) {
    log.debug(errLine(error, '[page-export] settle-for-print'));
  }
}

function counts(report: SettleReport | null): Required<SettleReport> {
  // Whatever the page reports becomes a whole number: 3.7 gives 3, while a missing report or field
  // gives `NaN` and so 0.
  const count = (name: keyof SettleReport) => Math.trunc(Number(report?.[name])) || 0;
  return {
    stripped: count('stripped'),
    finished: count('finished'),
    expanded: count('expanded'),
    unclipped: count('unclipped'),
    unpinned: count('unpinned'),
    forced: count('forced'),
  };
}

/** Every movement is at its end at once, nothing waits to come into view, and every scroll is a jump. */
function printMotionCss(): string {
  // `!important` lets these settings win over the page's ordinary rules. For example,
  // `scroll-behavior` with `auto` becomes `scroll-behavior:auto !important`.
  const rule = (selector: string, settings: Record<string, string>) =>
    `${selector}{${Object.entries(settings)
      .map(([name, value]) => `${name}:${value} !important`)
      .join(';')}}`;
  // Durations are 0.001s and not 0, because a transition without any duration never starts and
  // fires no `transitionend`, for which a page's script may wait. One iteration brings endless
  // animations to an end.
  return [
    rule('*,*::before,*::after', {
      'animation-delay': '0s',
      'animation-duration': '0.001s',
      'animation-iteration-count': '1',
      'transition-delay': '0s',
      'transition-duration': '0.001s',
    }),
    rule('*', {
      'content-visibility': 'visible',
      'contain-intrinsic-size': 'auto none',
      'animation-timeline': 'auto',
    }),
    rule('html,body,*', {
      'scroll-behavior': 'auto',
      'scroll-snap-type': 'none',
      'scroll-snap-align': 'none',
    }),
  ].join('\n');
}
