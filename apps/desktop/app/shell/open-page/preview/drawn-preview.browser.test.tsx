/*
 * Renders the preview bar for a page that isn't a deck, opens the drawing tools and hands in the
 * Escape report that a frame would send.
 */
import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { takeFrameReport } from '../../../editor/reports/frame-reports.ts';
import { NOWHERE, place } from '../../place/place.ts';
import { OpenPreviewBar } from './open-preview-bar.tsx';

afterEach(async () => {
  await cleanup();
  place.set(NOWHERE);
});

test('Escape puts the pen away, also out of the page; the preview and what was drawn stay', async () => {
  place.set({ ...NOWHERE, previewMode: true, fullscreenPreview: true });
  const screen = await render(<OpenPreviewBar filePath="ws/Fair.html" isDeck={false} />);
  const tools = screen.getByTestId('annotation-tools');
  await screen.getByRole('button', { name: 'Drawing tools' }).click();
  await expect.element(tools).toBeVisible();
  // No frame is rendered, so the report is passed in by hand. The tools go while the canvas stays,
  // because isDrawing turns from true to false and not back to null.
  takeFrameReport('preview:escape', undefined as never);
  await expect.element(tools).not.toBeInTheDocument();
  expect(place.get().fullscreenPreview).toBe(true);
  expect(screen.container.querySelector('.an-over canvas')).toBeTruthy();
});
