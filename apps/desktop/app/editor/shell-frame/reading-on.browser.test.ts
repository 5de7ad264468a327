/*
 * Sets both root attributes through frame reports, then checks that either sign of a new page,
 * frame:ready or frame:went, clears them; the follower is ended after each case, so none leaks
 * into the next.
 */
import { expect, onTestFinished, test } from 'vitest';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { followReadingOn } from './reading-on.ts';

test.each([
  ['frame:ready', {}],
  ['frame:went', '/only read.html'],
])('what has stepped aside in one page is there in the next (%s)', (channel, payload) => {
  const stepsAside = () =>
    ['data-reads-on', 'data-page-dialog'].map((name) => document.documentElement.hasAttribute(name));
  onTestFinished(followReadingOn());
  takeFrameReport('page:reads-on', true);
  takeFrameReport('page:dialog', true);
  expect(stepsAside()).toEqual([true, true]);
  takeFrameReport(channel, payload);
  expect(stepsAside()).toEqual([false, false]);
});
