/*
 * Checks in a browser how the installed window answers menu messages, dropped files, sync events
 * and the service's switches. Before a test, a bridge whose menu listeners land in a map is put in
 * place, fetch is made to refuse, and both installers run. A test then calls a listener, sends a
 * window event or drops files, and reads the stores of overlays, notices and uploads. Those stores
 * outlive a test, so the teardown stops the listeners and then empties them. Two tests call end()
 * early, to begin with a window that no longer listens.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { DesktopBridge } from '#shared/shell/desktop-bridge.ts';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { clientFlags } from '../../core/service/platform-flags.ts';
import { type CurrentUser, session } from '../../core/session/session.ts';
import {
  OPEN_SYNC_CONFLICTS_EVENT,
  OPEN_SYNC_OVERLAY_EVENT,
  SYNC_CHANGED_EVENT,
  SYNC_CONFLICTS_EVENT,
  sendWindowEvent,
  TRIGGER_SYNC_EVENT,
} from '../../core/window-events.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { uploadJobs } from '../../drive/uploads/upload-jobs.ts';
import { clearUploads, stopUploads } from '../../drive/uploads/upload-queue.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { NOWHERE, place } from '../place/place.ts';
import { installFirstMoments, tellEarlyEvents } from './first-moments.ts';
import { folderAtHand } from './folder-at-hand.ts';
import { closeSyncConflicts } from './folder-sync-events.ts';
import { installWindow } from './install-window.ts';
import {
  DECK_SHELL_SEED_KEY,
  DOC_SHELL_SEED_KEY,
  loadPlatformSwitches,
  platformSwitches,
} from './platform-switches.ts';

/**
 * The listeners the window has registered, by channel. Calling one takes the place of a message
 * from the desktop program.
 */
const menu = new Map<string, (detail?: unknown) => void>();
const invoke = vi.fn();
const service = vi.fn<typeof fetch>();
let end: () => void;

beforeEach(() => {
  const onMenuEvent = (channel: string, hear: () => void) => {
    menu.set(channel, hear);
    // Installers hang this answer on their abort signal, so their entries leave the map when end()
    // runs.
    return () => menu.delete(channel);
  };
  window.veskarune = { onMenuEvent, invoke } as unknown as DesktopBridge;
  // Has to stand before installWindow(), which asks for the switches at once. A test that needs
  // another answer queues it for one call.
  vi.stubGlobal(
    'fetch',
    service.mockImplementation(async () => Response.json({}, { status: 400 })),
  );
  // With no folder on screen, uploads go to the top of this workspace, hence 'ada/notes.txt'
  // further down.
  activeWorkspace.set({ id: 'w', slug: 'ada' } as never);
  const ends = [installFirstMoments(), installWindow()];
  end = () => {
    for (const stop of ends) stop();
  };
});

afterEach(async () => {
  end();
  await stopUploads();
  clearUploads();
  for (const { id } of currentNotices().toasts) dismissToast(id);
  openOverlays.set(new Map());
  // Also takes away the lasting answer that the relink test sets, which would otherwise reach
  // later tests.
  invoke.mockReset();
  vi.unstubAllGlobals();
  localStorage.clear();
});

/**
 * The event is dispatched synchronously, so defaultPrevented is settled when it is handed back. It
 * has to be cancelable, or preventDefault() would leave no trace.
 */
function drop(...files: File[]): DragEvent {
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);
  dataTransfer.setData('text/plain', 'some words');
  const event = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true });
  document.body.dispatchEvent(event);
  return event;
}

test('files that are dragged over a page are the window’s for as long as they are there', async () => {
  const isPassed = () => document.documentElement.hasAttribute('data-files-over');
  expect(isPassed()).toBe(false);
  // No second report follows, so the mark has to go by itself within the time that the poll waits.
  takeFrameReport('files:over', undefined);
  expect(isPassed()).toBe(true);
  await expect.poll(isPassed).toBe(false);
});

test('of all drops, only files from outside that nothing else took are uploaded', async () => {
  // Makes the next drop one that began inside the page. That notes.txt is uploaded at the end
  // shows that this doesn't stick to later drops.
  document.body.dispatchEvent(new DragEvent('dragstart', { bubbles: true }));
  drop(new File(['a'], 'from inside.png'));
  drop(new File(['b'], 'words.webarchive'));
  document.body.addEventListener('drop', (event) => event.preventDefault(), { once: true });
  drop(new File(['c'], 'taken.txt'));
  // While the upload dialog is open, a drop beside it is cancelled, which keeps the browser from
  // opening the file, yet nothing is uploaded.
  openOverlays.set(new Map([['upload', null]]));
  expect(drop(new File(['d'], 'beside the dialog.txt')).defaultPrevented).toBe(true);
  openOverlays.set(new Map());
  const dialog = document.body.appendChild(document.createElement('div'));
  // This dialog isn't among the open overlays; its aria-modal mark alone has to hold the drop
  // back.
  dialog.ariaModal = 'true';
  expect(drop(new File(['d'], 'for colleagues to ask for.txt')).defaultPrevented).toBe(true);
  dialog.remove();
  drop(new File(['e'], 'notes.txt'));
  await expect
    .poll(() => uploadJobs().map(({ destPath, file }) => `${destPath}/${file.name}`))
    .toEqual(['ada/notes.txt']);
});

// Two ways for a folder to be on screen: in the drive's list, or as a folder's own page. Either
// one goes before the workspace's top folder 'ada'.
test.each([{ driveDest: 'files', driveFolderPath: 'ada/Fair' }, { folderHubPath: 'ada/Fair' }])(
  'what is dropped beside the list, or made by a command, comes into the folder on screen: %j',
  async (shown) => {
    place.set({ ...NOWHERE, ...shown });
    onTestFinished(() => place.set(NOWHERE));
    drop(new File(['e'], 'notes.txt'));
    await expect.poll(() => uploadJobs().map(({ destPath }) => destPath)).toEqual(['ada/Fair']);
    expect(folderAtHand()).toBe('ada/Fair');
  },
);

test('what the screens ask for before anybody hears it is done as soon as somebody does', () => {
  // From here only the first moments listen, so the request finds no sync listener and no overlay
  // opens. tellEarlyEvents() has to come after installWindow(), or it would again tell nobody.
  end();
  const ends = [installFirstMoments()];
  sendWindowEvent(OPEN_SYNC_OVERLAY_EVENT, { cloudPath: 'ada/Site' });
  expect(openOverlays.get().size).toBe(0);
  ends.push(installWindow());
  tellEarlyEvents();
  expect([...openOverlays.get().keys()]).toEqual(['folderSync']);
  for (const stop of ends) stop();
});

test('conflicts told in passing open when asked for, until they are settled', () => {
  const conflicts = [{ relativePath: 'a.html' }];
  // Silent conflicts are kept in pendingSyncConflicts and told by a notice. Its action reads them
  // from there, so the dialog gets the same list.
  sendWindowEvent(SYNC_CONFLICTS_EVENT, { cloudPath: 'ada/Site', folderName: 'Site', conflicts, silent: true });
  expect(openOverlays.get().size).toBe(0);
  const [toast] = currentNotices().toasts;
  expect(toast?.message).toBe('Site: There are merge conflicts that need to be resolved.');
  toast!.action!.onClick();
  expect(openOverlays.get().get('syncConflicts')).toEqual({ cloudPath: 'ada/Site', conflicts });
  // Settling deletes the folder's entry, so the request that follows finds no conflicts and opens
  // nothing.
  closeSyncConflicts('ada/Site');
  sendWindowEvent(OPEN_SYNC_CONFLICTS_EVENT, { cloudPath: 'ada/Site' });
  expect(openOverlays.get().size).toBe(0);
});

test('a folder that is gone is tied anew; a closed picker or a refused folder ties nothing', async () => {
  // Makes the shell count as the desktop program, so that tieAnew() asks the bridge for a folder
  // and not the browser.
  vi.stubGlobal('__WEBVIEW_PRELOAD_PATH__', '');
  const heard: string[] = [];
  for (const name of [SYNC_CHANGED_EVENT, TRIGGER_SYNC_EVENT]) {
    window.addEventListener(name, () => heard.push(name));
  }
  menu.get('sync:local-folder-missing')!({ cloudPath: 'ada/Site' });
  const relink = currentNotices().toasts[0]!.action!.onClick;

  // The picker is asked before relink's first await, so this answer is used up before the next
  // ones are queued.
  invoke.mockResolvedValueOnce({ success: false, canceled: true });
  relink();
  // The second click takes three answers in turn: the picker's folder, then two for
  // tieOnDesktop(), of which the last is the refusal that the notice shows.
  invoke.mockResolvedValueOnce({ success: true, localPath: '/etc' });
  invoke.mockResolvedValueOnce({ success: true, sync: null });
  invoke.mockResolvedValueOnce({ success: false, error: 'Not this one' });
  relink();
  await expect.poll(() => currentNotices().toasts.at(-1)?.message).toBe('Not this one');
  // Neither attempt gave a tie, so relink() returned before it sent an event.
  expect(heard).toEqual([]);

  // A lasting answer, which serves the picker and each call after it.
  invoke.mockResolvedValue({ success: true, localPath: '/home/ada/Site' });
  relink();
  await expect.poll(() => heard).toEqual([SYNC_CHANGED_EVENT, TRIGGER_SYNC_EVENT]);
  expect(invoke).toHaveBeenLastCalledWith('sync:add', 'ada/Site', '/home/ada/Site');
});

test('only a switch that the service turns off is off, and only an answer is kept', async () => {
  // Aborts the window's own load of the switches. If that is still under way, its late answer
  // changes nothing in this test.
  end();
  const kept = () => [DECK_SHELL_SEED_KEY, DOC_SHELL_SEED_KEY].map((key) => localStorage.getItem(key));
  // The window has asked already, and was refused.
  await clientFlags().catch(() => {});
  // Each is asked for anew.
  const signIn = (id: string) => session.set({ user: { id } as CurrentUser, authChecked: true });
  signIn('ada');
  // docShell is missing from the answer, and only an explicit false turns a switch off, so it
  // counts as on and is kept as '1'.
  service.mockResolvedValueOnce(Response.json({ deckShell: false }));
  await loadPlatformSwitches(new AbortController().signal);
  expect([platformSwitches(), kept()]).toEqual([{ deckShell: false, docShell: true }, ['0', '1']]);
  signIn('ben');
  // Nothing is queued, so the 400 makes the load fail: both switches go on, but what is kept stays
  // '0' and '1' from the answer before.
  await loadPlatformSwitches(new AbortController().signal);
  expect([platformSwitches(), kept()]).toEqual([{ deckShell: true, docShell: true }, ['0', '1']]);
});
