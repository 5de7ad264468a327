import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { closeOverlay, openOverlays } from '../../../core/overlays/open-overlays.ts';
import { useStore } from '../../../core/store.ts';
import { forgetRequest, keepRequest, unsentRequest } from '../../../create/composer/panel-requests.ts';
import { followRequests } from '../../ai-runs/moved-requests.ts';
import { tellOfPathMove } from '../../files/path-moves.ts';
import { type AiFolderRequest, aiFolderOverlay, requestAboutFile } from '../create-panel.ts';
import { AiFolderPanel } from './ai-folder-panel.tsx';

const sent = vi.hoisted(() => ({ isDone: true, meanwhile() {} }));
vi.mock('./send-request.ts', () => ({
  isRequestRefused: () => false,
  async sendRequest() {
    sent.meanwhile();
    return sent.isDone;
  },
}));

function OpenPanel() {
  const about = useStore(openOverlays).get('aiFolder') as AiFolderRequest;
  return about && <AiFolderPanel about={about} onClose={() => {}} />;
}

test.each([
  ['infographic', false],
  ['presentation', true],
])(
  'a request for an %s that comes back to be changed can become another kind of page: %s',
  async (visualFormat, can) => {
    const about = { folderPath: 'ws/Fair', initialPrompt: 'How tides work', visualFormat };
    const screen = await render(<AiFolderPanel about={about} onClose={() => {}} />);
    await expect.element(screen.getByRole('textbox')).toHaveValue('How tides work');
    expect(screen.getByRole('radio').elements().length > 0).toBe(can);
  },
);

test('a page that gets another name while somebody writes about it is the one that is asked for', async () => {
  onTestFinished(followRequests());
  onTestFinished(() => closeOverlay('aiFolder'));
  onTestFinished(() => sessionStorage.clear());
  aiFolderOverlay.set(requestAboutFile('ws/Fair/Plan.html'));
  const screen = await render(<OpenPanel />);
  await screen.getByRole('textbox').fill('Shorter');
  tellOfPathMove('ws/Fair', 'ws/Market');
  await screen.getByRole('textbox').fill('Shorter, in French');
  const now = requestAboutFile('ws/Market/Plan.html');
  expect(aiFolderOverlay.get()).toMatchObject({ folderPath: 'ws/Market', focusFile: now.focusFile });
  expect([unsentRequest(now), unsentRequest(requestAboutFile('ws/Fair/Plan.html'))]).toEqual([
    'Shorter, in French',
    '',
  ]);
});

test.each([
  ['done', 'Add the pric'],
  ['stopped', 'Add the pric\nMake the pages much shorter'],
])(
  'what was half-typed about a folder is there again once the request of a door with its own words is %s',
  async (end, left) => {
    onTestFinished(() => sessionStorage.clear());
    sent.isDone = end === 'done';
    const about = { folderPath: 'ws/Fair', changesFolder: true };
    keepRequest(about, 'Add the pric');
    const door = { ...about, initialPrompt: 'Make the pages shorter' };
    const screen = await render(<AiFolderPanel about={door} onClose={() => {}} />);
    await screen.getByRole('textbox').fill('Make the pages much shorter');
    // Whoever closes the panel now finds both.
    expect(unsentRequest(about)).toBe('Add the pric\nMake the pages much shorter');
    // The page may be loaded anew while Vyr is at work.
    let atWork = '';
    sent.meanwhile = () => {
      atWork = unsentRequest(about);
    };
    await screen.getByRole('button', { name: 'Change' }).click();
    await expect.poll(() => unsentRequest(about)).toBe(left);
    expect(atWork).toBe('Add the pric\nMake the pages much shorter');
    // Another try does it.
    forgetRequest(about, 'Make the pages much shorter');
    expect(unsentRequest(about)).toBe('Add the pric');
  },
);

test('a request that begins with a space waits no longer once it is done, and what was half-typed does', async () => {
  onTestFinished(() => sessionStorage.clear());
  Object.assign(sent, { isDone: true, meanwhile() {} });
  const about = { folderPath: 'ws/Fair', changesFolder: true };
  keepRequest(about, 'Add the pric');
  const door = { ...about, initialPrompt: 'Make the pages shorter' };
  const screen = await render(<AiFolderPanel about={door} onClose={() => {}} />);
  await screen.getByRole('textbox').fill(' Make the pages longer');
  await screen.getByRole('button', { name: 'Change' }).click();
  await expect.poll(() => unsentRequest(about)).toBe('Add the pric');
});

test('a request that comes back to be changed waits once', async () => {
  onTestFinished(() => sessionStorage.clear());
  const about = { folderPath: 'ws/Fair', changesFolder: true };
  keepRequest(about, 'Make the pages shorter');
  const again = { ...about, initialPrompt: 'Make the pages shorter' };
  const screen = await render(<AiFolderPanel about={again} onClose={() => {}} />);
  await screen.getByRole('textbox').fill('Make the pages longer');
  expect(unsentRequest(about)).toBe('Make the pages longer');
});
