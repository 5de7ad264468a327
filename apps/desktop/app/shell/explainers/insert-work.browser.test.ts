/*
 * Checks the two hosts that the explainer hooks work through: when insertHost names a page that
 * can be changed, and how sheetHost lets a refused order be repeated. Both lean on state shared by
 * the whole app, such as the editor frame, the open file and the notices, so each test registers
 * its own cleanup.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { followPageState } from '../../editor/reports/page-state.ts';
import { type OpenFile, openFile } from '../open-page/open-file.ts';
import { insertHost, sheetHost } from './insert-work.ts';

test('a page that takes the place of another is changed only once its own frame is ready', () => {
  // A plain iframe with the members added that the test needs; isReady is switched by hand below.
  const frame = Object.assign(document.createElement('iframe'), { send() {}, isReady: false });
  document.body.append(frame);
  setEditorFrame(frame as unknown as FrameTarget);
  onTestFinished(followPageState());
  onTestFinished(() => {
    setEditorFrame(null);
    frame.remove();
    openFile.set(null);
  });
  // So the page before has said.
  takeFrameReport('frame:ready', { commands: [CANVAS_COMMANDS.insertMotionVideo] } as never);
  openFile.set({ filePath: 'ws/Fair.html' } as OpenFile);
  // The command to insert a video is known only from the page before. The new path is open
  // already, but its frame isn't ready, so no page may be named.
  expect(insertHost.editedPage()).toBe(null);
  frame.isReady = true;
  expect(insertHost.editedPage()).toBe('ws/Fair.html');
});

test('a video that is refused can be asked for again in the same words', async () => {
  const orders: { request: string }[] = [];
  // Keeps the body of each order and refuses it with 429, so that the two orders can be compared.
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit = {}) => {
    orders.push(await new Response(body).json());
    return Response.json({ error: 'motion_busy' }, { status: 429 });
  });
  onTestFinished(() => {
    vi.unstubAllGlobals();
    for (const { id } of currentNotices().toasts) dismissToast(id);
  });
  sheetHost.makeOne('How tides work', 'ws/Fair.html', null);
  await expect.poll(() => currentNotices().toasts.length).toBe(1);
  const [told] = currentNotices().toasts;
  expect(told!.message).toBe(t('motion.errorBusy'));
  // The notice's action has to send the order again by itself, with nothing typed anew.
  told!.action!.onClick();
  await expect.poll(() => orders.map(({ request }) => request)).toEqual(['How tides work', 'How tides work']);
});
