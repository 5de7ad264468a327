/*
 * Renders the pen and the tray of finished runs together at phone size, moves the pen to three
 * heights, and measures that the tray's lower edge stays just above it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { GenTray } from '../../create/tray/tray.tsx';
import { PreviewEditPen } from './preview-edit-pen.tsx';

test('on a phone, what is told of a new page stands above the pen of the open one, however high that is', async () => {
  const { innerWidth, innerHeight } = window;
  await page.viewport(390, 800);
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  const run = { id: 'plan', title: 'Plan', state: 'done', openPath: 'w/Plan.html' } as const;
  await render(
    <>
      <main style={{ position: 'fixed', inset: 0 }}>
        <PreviewEditPen html="<p>Fair</p>" />
      </main>
      <GenTray runs={[run]} herePath="w/Fair.html" onOpen={vi.fn()} onDismiss={vi.fn()} />
    </>,
  );
  const [pen, tray] = ['.ep-pen', '.gtr'].map((name) => document.querySelector<HTMLElement>(name)!);
  // Above the page's answers, and the box for requests to Vyr.
  for (const bottom of [24, 84, 180]) {
    // Set on the element itself, past the component's own offset, so the tray has to follow where
    // the pen really stands.
    pen!.style.bottom = `${bottom}px`;
    const [top, end] = [pen!.getBoundingClientRect().top, tray!.getBoundingClientRect().bottom];
    expect(end).toBeLessThanOrEqual(top);
    // The upper bound matters too: a tray that always stood very high would pass the check before
    // it.
    expect(top - end).toBeLessThan(40);
  }
});
