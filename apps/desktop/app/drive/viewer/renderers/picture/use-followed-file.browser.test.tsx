/*
 * Checks that the picture's address changes only after its ETag does. A stubbed fetch answers with
 * the current state, and a focus event plays the return to the window.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { pictureAddress } from './picture-revisions.ts';
import { useFollowedFile } from './use-followed-file.ts';

function Address() {
  useFollowedFile('ws/sea.png');
  return <p>{pictureAddress('ws/sea.png')}</p>;
}

test('a picture that another program has written over is loaded anew for whoever comes back to the window', async () => {
  let state = '"one"';
  const ask = vi.fn(async () => new Response(null, { headers: { ETag: state } }));
  vi.stubGlobal('fetch', ask);
  onTestFinished(() => void vi.unstubAllGlobals());
  const { container } = await render(<Address />);
  const comeBack = async () => {
    // Each return must ask exactly once more, on top of the request made on mounting.
    const { length } = ask.mock.calls;
    window.dispatchEvent(new Event('focus'));
    await expect.poll(() => ask.mock.calls.length).toBe(length + 1);
  };
  await comeBack();
  expect(container.textContent).toMatch(/sea\.png$/);
  // Only a differing second answer raises the revision.
  state = '"two"';
  await comeBack();
  await expect.poll(() => container.textContent).toMatch(/sea\.png\?rev=1$/);
});
