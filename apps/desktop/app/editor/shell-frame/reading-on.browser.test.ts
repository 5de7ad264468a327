import { expect, onTestFinished, test } from 'vitest';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { followReadingOn } from './reading-on.ts';

test.each([
  ['frame:ready', {}],
  ['frame:went', '/only read.html'],
])('what has stepped aside in one page is there in the next (%s)', (channel, payload) => {
  const stepsAside = () => document.documentElement.hasAttribute('data-reads-on');
  onTestFinished(followReadingOn());
  takeFrameReport('page:reads-on', true);
  expect(stepsAside()).toBe(true);
  takeFrameReport(channel, payload);
  expect(stepsAside()).toBe(false);
});
