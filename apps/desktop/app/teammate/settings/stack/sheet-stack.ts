// The sheets that lie over the teammate's screen. They stand in the page's address, so a reload or a copied link opens them
// again, and each is a step of the browser's history: Back takes the top one away.
import { withParams } from '#shared/text/query.ts';
import {
  addressQuery,
  onAddressChange,
  placeState,
  pushAddress,
  replaceAddress,
} from '../../../core/address/address-bar.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { createStore, type Readable } from '../../../core/store.ts';
import { planMove, type StepStack } from './plan-move.ts';
import { DEPTH_KEY, pushedNow, SHEET_PARAM } from './pushed-sheets.ts';
import { validStep } from './step-names.ts';

export interface SheetStack {
  /** What is shown. The address follows. */
  shown: Readable<StepStack>;
  /** `then` runs once the address says the same. */
  navigate(to: StepStack, then?: () => void): void;
  /** Opens a step on top. */
  go(step: string): void;
  /** Takes the top step away. */
  back(): void;
  /** Puts another step in place of the top one. */
  replace(step: string): void;
  /** Closes all steps. */
  close(then?: () => void): void;
  /** Shows what the address names, and follows Back and Forward until the function that it answers is called. */
  follow(): () => void;
}

/** The browser tells of a step back within a few milliseconds. */
const LANDING_MS = 900;
const BETWEEN = '~';

export function encodeStack(stack: StepStack): string {
  return stack.join(BETWEEN);
}

/** Ends before the first name that isn't known. */
export function readStack(text = addressQuery().get(SHEET_PARAM)): StepStack {
  const names = text ? text.split(BETWEEN) : [];
  const unknown = names.findIndex((name) => !validStep(name));
  return unknown < 0 ? names : names.slice(0, unknown);
}

interface Wanted {
  to: StepStack;
  then?: (() => void) | undefined;
}

export function createSheetStack(): SheetStack {
  const shown = createStore<StepStack>([]);
  /** What the address says, or will say once the step back has landed. */
  let written: StepStack = [];
  /** A step back that hasn't landed. What is wanted after it waits. */
  let landing: (Wanted & { timer: ReturnType<typeof setTimeout> }) | null = null;
  let waiting: Wanted[] = [];

  const navigate = (to: StepStack, then?: () => void): void => {
    shown.set(to);
    waiting.push({ to, then });
    writeNext();
  };

  const writeNext = (): void => {
    while (!landing && waiting.length > 0) write(waiting.shift()!);
  };

  const write = ({ to, then }: Wanted): void => {
    const pushed = pushedNow();
    const move = planMove(written, to, pushed);
    written = to;
    if (move.kind === 'go') {
      landing = { to, then, timer: setTimeout(land, LANDING_MS) };
      history.go(move.delta);
      return;
    }
    if (move.kind === 'push') logRefusal(pushAddress(addressOf(to), stateWith(pushed + 1)));
    if (move.kind === 'replace')
      logRefusal(replaceAddress(addressOf(to), stateWith(to.length > 0 ? pushed : 0)));
    then?.();
  };

  const land = (): void => {
    const { to, then, timer } = landing!;
    clearTimeout(timer);
    landing = null;
    if (!isSame(readStack(), to)) replaceAddress(addressOf(to), stateWith(0));
    then?.();
    writeNext();
  };

  /** Somebody else has changed the address: the person, or whoever leads them to another place. */
  const hear = (): void => {
    const now = readStack();
    if (landing) {
      if (isSame(now, landing.to)) land();
    } else if (!isSame(now, written)) {
      written = now;
      waiting = [];
      shown.set(now);
    }
  };

  const now = shown.get;
  return {
    shown,
    navigate,
    go: (step) => navigate([...now(), step]),
    back: () => navigate(now().slice(0, -1)),
    replace: (step) => navigate([...now().slice(0, -1), step]),
    close: (then) => navigate([], then),
    follow() {
      hear();
      const stop = onAddressChange(hear);
      return () => {
        stop();
        if (landing) clearTimeout(landing.timer);
        landing = null;
        waiting = [];
        written = [];
        shown.set([]);
      };
    },
  };
}

/** The page has one address, and one stack. */
export const sheetStack = createSheetStack();

function addressOf(stack: StepStack): string {
  const query = withParams(location.search, { [SHEET_PARAM]: encodeStack(stack) || null });
  return location.pathname + query + location.hash;
}

function stateWith(depth: number): object {
  const { [DEPTH_KEY]: _, ...state } = Object(placeState());
  return depth > 0 ? { ...state, [DEPTH_KEY]: depth } : state;
}

function isSame(one: StepStack, other: StepStack): boolean {
  return encodeStack(one) === encodeStack(other);
}

function logRefusal(error: unknown): void {
  if (error) log.warn('[tm-sheet] history write failed', { message: (error as Error).message });
}

const log = createLogger('teammate');
