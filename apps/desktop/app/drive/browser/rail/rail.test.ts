import { expect, test, vi } from 'vitest';
import { doorHandler } from './create-doors.ts';
import { modePlan, type RailPlanGroup, railPlan } from './rail-plan.ts';

const read = (groups: RailPlanGroup[]): string =>
  groups.map(({ id, places }) => `${id}: ${places.join(' ')}`).join('; ');

test('the rail leads to what the person and the workspace have', () => {
  const nothing = { chat: false, hasAudience: false };
  const all = { chat: true, hasAudience: true };
  expect(read(railPlan(nothing))).toBe(
    'yours: home files shared starred; web: published responses; workspace: trash',
  );
  expect(read(railPlan(all))).toBe(
    'yours: chat files shared starred; web: published responses; workspace: announcements trash',
  );
  expect(read(modePlan('files', all))).toBe(
    'yours: files shared starred; web: published; workspace: announcements trash',
  );
  expect(read(modePlan('data', all))).toBe('yours: responses analytics');
  expect(modePlan('chat', all)).toEqual([]);
});

test('a door without a host behind it is closed, or does nothing', () => {
  const onUpload = vi.fn();
  expect(doorHandler({ onUpload }, 'upload')).toBe(onUpload);
  expect(doorHandler({}, 'doc-ai')).toBeUndefined();
  expect(doorHandler({}, 'images-ai')?.()).toBeUndefined();
});
