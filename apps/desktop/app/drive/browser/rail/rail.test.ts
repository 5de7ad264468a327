import { expect, test, vi } from 'vitest';
import type { DriveMenuItem } from '../../../core/kit/menus/menu-rows.ts';
import { doorHandler } from './create-doors.ts';
import { type NewMenuHost, newMenuRows } from './new-menu.tsx';
import { modePlan, offeredPlan, type RailPlanGroup, railPlan } from './rail-plan.ts';

const read = (groups: RailPlanGroup[]): string =>
  groups.map(({ id, places }) => `${id}: ${places.join(' ')}`).join('; ');

test('the rail leads to what the person and the workspace have', () => {
  const nothing = { chat: false, hasAudience: false };
  const all = { chat: true, hasAudience: true };
  expect(read(railPlan(nothing))).toBe(
    'yours: home files shared teammate starred; web: published responses; workspace: trash',
  );
  expect(read(railPlan(all))).toBe(
    'yours: chat files shared teammate starred; web: published responses; workspace: announcements trash',
  );
  expect(read(modePlan('files', all))).toBe(
    'yours: files shared teammate starred; web: published; workspace: announcements trash',
  );
  expect(read(modePlan('data', all))).toBe('yours: responses analytics');
  expect(modePlan('chat', all)).toEqual([]);
});

test('a door without a host behind it is closed, or does nothing', () => {
  const upload = vi.fn();
  expect(doorHandler({ upload }, 'upload')).toBe(upload);
  expect(doorHandler({}, 'doc-ai')).toBeUndefined();
  expect(doorHandler({}, 'images-ai')?.()).toBeUndefined();
});

test('only places that show something are in the rail', () => {
  const plan = railPlan({ chat: false, hasAudience: true });
  expect(read(offeredPlan(plan, ['files', 'recent', 'trash']))).toBe('yours: files recent; workspace: trash');
  const offered = ['chat', 'home', 'files', 'analytics'];
  expect(read(offeredPlan(modePlan('files', { chat: true, hasAudience: false }), offered))).toBe(
    'yours: home files; web: analytics',
  );
});

test('the New menu holds the doors that the host has; while the AI is busy, the others stay open', () => {
  const menu = (doors: Partial<NewMenuHost>) =>
    newMenuRows({ canCreateHere: true, aiBusy: false, ...doors }, String);
  const shape = (rows: DriveMenuItem[]): string =>
    rows
      .map(({ id, disabled, submenu }) => `${id}${disabled ? '!' : ''}${submenu ? `(${shape(submenu)})` : ''}`)
      .join(' ');
  const [blank, door] = [vi.fn(), vi.fn()];
  const documents = { 'doc-blank': blank, 'doc-ai': door };
  expect(menu({})).toEqual([]);
  expect(menu(documents)[0]!.onSelect).toBe(blank);
  expect(shape(menu({ ...documents, 'form-ai': door, aiBusy: true }))).toBe(
    'new-busy new-doc(doc-blank doc-ai!) new-form!',
  );
  expect(shape(menu({ 'video-slides': door, canCreateHere: false }))).toBe('explainer-ai!(video-slides!)');
  const videos = menu({ 'video-ai': door, 'video-slides': door, aiBusy: true });
  expect(shape(videos)).toBe('explainer-ai(explainer-ai! video-slides)');
  expect(menu({ 'video-ai': door })[0]!.badge).toBeUndefined();
  expect(menu({ 'video-ai': door, videoExplainerIsNew: true })[0]!.badge).toBe('drive.newBadge');
});
