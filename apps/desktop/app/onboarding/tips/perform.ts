// What the button of a tip does.
import { getTipFacts } from '../../core/engagement/tip-facts.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { MomentDoors } from '../moment-host.ts';
import type { TipAction, TipCapability, TipDef } from './catalogue.ts';

/** The page may not be ready for the first. It shows one of them. */
const SPOTLIGHT_TRIES_MS = [250, 1100, 2400];

const log = createLogger('tips');

export interface TipServices {
  doors: MomentDoors;
  t: Translate;
  /** The page that is open, if any. */
  filePath: string | null;
}

/**
 * Falls back to the usual action on a phone when the tip has none of its own for it.
 */
export function actionFor({ action, phoneAction }: TipDef, isPhone: boolean): TipAction {
  return (isPhone && phoneAction) || action;
}

/** Never fails. */
export function perform({ key }: TipDef, action: TipAction, services: () => TipServices): void {
  const { doors, t } = services();
  try {
    if (action.kind === 'new-image') doors.newImage(t(action.seedKey));
    else if (action.kind === 'capability') capability(action.cap, doors);
    else if (action.kind === 'spotlight') {
      if (action.openComments) doors.openComments();
      // The values in vars are keys of texts. They are translated first, then put into the
      // translated body.
      const vars = Object.entries(action.vars).map(([name, text]) => [name, t(text)]);
      pointInPage(key, t(action.bodyKey, Object.fromEntries(vars)), services);
    } else OPENERS[action.kind](doors);
  } catch (error) {
    log.error('[tips] action failed', { key, err: short(error) });
  }
}

/**
 * perform looks up here whatever kind its own branches leave over, so a new kind needs a branch
 * there or an entry here.
 */
const OPENERS = {
  'open-share': (doors: MomentDoors) => doors.openShare(),
  'open-comments': (doors: MomentDoors) => doors.openComments(),
  'open-chat': (doors: MomentDoors) => doors.openChat(),
};

/**
 * Sets three timers at once, for 250, 1100 and 2400 ms from now, and keeps the path that is open
 * at this moment to compare with later.
 */
function pointInPage(key: string, body: string, services: () => TipServices): void {
  const { filePath } = services();
  const point = (): void => {
    // Asked for again at each try, since the doors and the open page can change while a timer
    // waits.
    const now = services();
    // What is said of one page isn't true of the next.
    if (now.filePath !== filePath) return;
    // The timers fire after perform has returned, so its own catch can't reach an error thrown
    // here.
    try {
      now.doors.spotlight(body, `tip-${key}`);
    } catch (error) {
      log.warn('[tips] spotlight send failed', { err: short(error) });
    }
  };
  for (const wait of SPOTLIGHT_TRIES_MS) setTimeout(point, wait);
}

function capability(cap: TipCapability, doors: MomentDoors): void {
  const facts = getTipFacts();
  // Looked up at the press. The image viewer and the video studio may have given no facts, and
  // then the entry is undefined and only a warning is logged.
  const capabilities: Record<TipCapability, (() => void) | undefined> = {
    openSpotEdit: facts['image-viewer']?.openSpotEdit,
    studioShowMe: facts['video-studio']?.showMe,
    openExplainer: doors.openVideoCreate,
  };
  const run = capabilities[cap];
  if (run) run();
  else log.warn('[tips] capability missing at action time', { cap });
}

const short = (error: unknown): string => String(error).slice(0, 80);
