import { expect, onTestFinished, test } from 'vitest';
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { followPageState } from '../../editor/reports/page-state.ts';
import { type OpenFile, openFile } from '../open-page/open-file.ts';
import { insertHost } from './insert-work.ts';

test('a page that takes the place of another is changed only once its own frame is ready', () => {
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
  expect(insertHost.editedPage()).toBe(null);
  frame.isReady = true;
  expect(insertHost.editedPage()).toBe('ws/Fair.html');
});
