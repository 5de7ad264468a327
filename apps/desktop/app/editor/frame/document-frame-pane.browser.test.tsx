/*
 * Renders the skeleton in a real browser with the app's styles, and checks that one mounted under
 * another key stays at full opacity instead of waiting out its delay again.
 */
import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import { PageSkeleton } from './document-frame-pane.tsx';

afterEach(() => cleanup());

const opacity = () => Number(getComputedStyle(document.querySelector('.doc-skeleton')!).opacity);

test('the shape of a page that comes stays in sight while one pane follows the other', async () => {
  const { rerender } = await render(<PageSkeleton key="opening" />);
  expect(opacity()).toBe(0);
  await expect.poll(opacity).toBe(1);
  await rerender(<PageSkeleton key="open" isSheet />);
  expect(opacity()).toBe(1);
});
