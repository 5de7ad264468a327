/*
 * Replays short histories of what happens on screen against `decideCommentsLane`, with no
 * component rendered. `play` keeps one running moment, merges a step's change into it, and feeds
 * the decision back as what was decided and what is showing. A step therefore depends on the ones
 * before it, and their order matters.
 */
import { expect, test } from 'vitest';
import { type DecidedLane, decideCommentsLane, type LaneMoment } from './comments-lane.ts';

/**
 * Null means that nothing was decided, so what was decided earlier stays; 'none' is a decision
 * that is remembered for its page and tab.
 */
type Step = [does: Partial<LaneMoment & { phone: boolean }>, action: 'open' | 'close' | 'none' | null];

/** Plays what happens on screen, one change after the other. The lane follows each decision. */
function play(...steps: Step[]): void {
  let now: LaneMoment & { phone: boolean } = {
    docShell: true,
    pageId: 'p42',
    countPageId: 'p42',
    tab: 0,
    threadsHere: 0,
    viewMode: 'expand',
    showing: false,
    phone: false,
  };
  let decided: DecidedLane | null = null;
  for (const [change, action] of steps) {
    now = { ...now, ...change };
    const decision = decideCommentsLane({ ...now, decided });
    expect(decision?.action ?? null, JSON.stringify(change)).toBe(action);
    if (!decision) continue;
    const { action: _, ...kept } = decision;
    decided = kept;
    now = { ...now, showing: decision.showing };
  }
}

test('the lane opens on a tab with comments and closes on one without', () => {
  play(
    [{ threadsHere: 2 }, 'open'],
    [{ tab: 1, threadsHere: 0 }, 'close'],
    [{ tab: 0, threadsHere: 2 }, 'open'],
  );
});

test('on one tab it is the person who decides, once the lane has', () => {
  // Setting `showing` to false stands for the person closing the lane.
  play([{ threadsHere: 2 }, 'open'], [{ showing: false }, null], [{ threadsHere: 3 }, null]);
});

test('the first comment on an empty tab opens it, unless the person was there first', () => {
  play([{}, 'none'], [{ threadsHere: 1 }, 'open'], [{ showing: false, threadsHere: 2 }, null]);
  play([{}, 'none'], [{ showing: true }, null], [{ threadsHere: 1 }, null]);
});

test('nothing is decided before the comments of this page are counted, nor outside documents', () => {
  // The count of another page leaves no decision behind, so the next step is still the first one
  // for this tab.
  play([{ countPageId: 'p41', threadsHere: 3 }, null], [{ countPageId: 'p42', threadsHere: 1 }, 'open']);
  play([{ docShell: false, threadsHere: 3 }, null]);
});

test('it never opens by itself on a phone or while comments are small or hidden', () => {
  // The phone's 'none' was remembered with threads on the tab, so a wider window later doesn't
  // pass for a first comment.
  play([{ phone: true, threadsHere: 2 }, 'none'], [{ phone: false }, null]);
  play([{ viewMode: 'minimize', threadsHere: 2 }, 'none'], [{ tab: 1, showing: true, threadsHere: 0 }, 'none']);
});
