/*
 * Checks the small rules by which workspaces are shown: the folder that a link opens, colours,
 * names and initials, pictures that fail, and what stands in for fields left empty. The functions
 * are called directly, without a screen or the network. All tests run on fake timers, but only the
 * one about pictures moves the time forward.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_LOCAL_NAME } from '#shared/shell/local-identity.ts';
import { localWorkspaceNameI18nKey } from '../../core/private-mode/this-computer.ts';
import {
  FIRST_WAIT_MS,
  isAvatarSuppressed,
  markAvatarFailed,
  markAvatarLoaded,
} from '../../core/workspace/avatar-failures.ts';
import { ASSIGNED_COLOURS, CALM_COLOURS, workspaceAvatarColor } from '../../core/workspace/workspace-colour.ts';
import { toWorkspaceItem } from '../../core/workspace/workspace-item.ts';
import {
  personalWorkspaceOwnerName,
  placeInSentence,
  shownWorkspaceName,
  workspaceInitials,
} from '../../core/workspace/workspace-name.ts';
import { folderOfLink } from './arrival-links.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// The leading mark and the slashes at the ends go, a bare folder stays as it is, and slashes alone
// give an empty folder.
test.each([
  ['/~/Team/Plans/', 'Team/Plans'],
  ['Team/Plans', 'Team/Plans'],
  ['//', ''],
])('the link to %s opens %j', (link, folder) => expect(folderOfLink(link)).toBe(folder));

test('a chosen colour stays; every other workspace has a calm one of its own', () => {
  expect(workspaceAvatarColor({ id: 'a', color: ' #123456 ' })).toBe('#123456');
  // An assigned colour counts as assigned in capitals, too, and so isn't mistaken for one that
  // somebody chose.
  const assigned = { color: ASSIGNED_COLOURS[0]!.toUpperCase() };
  expect(workspaceAvatarColor({ ...assigned, kind: 'PERSONAL' })).toBe(CALM_COLOURS[0]);
  // The id comes twice, to show that the colour hangs on it and not on the order of the calls.
  const colours = ['a', 'b', 'c', 'a'].map((id) => workspaceAvatarColor({ ...assigned, id }));
  expect(colours[0]).toBe(colours[3]);
  // Above 0 rules out two things: the first calm colour, which the personal workspace has, and -1
  // for a colour that isn't in the list.
  expect(colours.every((colour) => CALM_COLOURS.indexOf(colour) > 0)).toBe(true);
});

test('names of workspaces', () => {
  // In turn: only two words count, an empty name still gets a letter, spaces around it are
  // dropped, a bracket is no initial, and an emoji stays whole.
  const named = ['north star team', '', '  élan  ', 'Quay (copy)', '🌊 ✨'];
  expect(named.map(workspaceInitials)).toEqual(['NS', 'W', 'É', 'QC', '🌊✨']);
  expect(["Ada's pages", 'Ada’s Workspace', "Ada's pages 2"].map(personalWorkspaceOwnerName)).toEqual([
    'Ada',
    'Ada',
    null,
  ]);
  // The translator gives back the key it is asked for, so the result shows which key was chosen.
  const shown = ['Harbour', DEFAULT_LOCAL_NAME].map((name) => shownWorkspaceName(name, (key) => key));
  expect(shown).toEqual(['Harbour', localWorkspaceNameI18nKey()]);
  const said = ['Harbour', DEFAULT_LOCAL_NAME].map((name) => placeInSentence(name, (key) => key));
  expect(said).toEqual(['Harbour', 'drive.dest.files']);
});

test('a picture that fails rests, longer each time, until it loads', () => {
  const address = 'https://a.test/x.png';
  markAvatarFailed(address);
  // A second failure during the rest doesn't lengthen it: the address is free again exactly
  // FIRST_WAIT_MS after the first.
  markAvatarFailed(address);
  vi.advanceTimersByTime(FIRST_WAIT_MS - 1);
  expect(isAvatarSuppressed(address)).toBe(true);
  vi.advanceTimersByTime(1);
  expect(isAvatarSuppressed(address)).toBe(false);
  markAvatarFailed(address);
  // The same time ended the first rest, so still resting here proves that the second one is
  // longer.
  vi.advanceTimersByTime(FIRST_WAIT_MS);
  expect(isAvatarSuppressed(address)).toBe(true);
  markAvatarLoaded(address);
  expect(isAvatarSuppressed(address)).toBe(false);
});

test('what the service leaves out of a workspace', () => {
  const row = { id: '1', name: 'A', slug: 'a', role: 'OWNER' } as const;
  // The empty publicId gives way to the slug 'a', and the empty date becomes null. The colour is
  // the one passed in, as the row has none.
  expect(toWorkspaceItem({ ...row, publicId: '', publicUnpublishedAt: '' }, '#111')).toEqual({
    ...row,
    color: '#111',
    publicId: 'a',
    kind: 'STANDARD',
    avatarUrl: null,
    publicUnpublishedAt: null,
  });
});
