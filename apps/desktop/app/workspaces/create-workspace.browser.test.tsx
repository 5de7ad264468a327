// A workspace is made, and flies to its place.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../core/kit/look.css';
import {
  CreateWorkspaceOverlay,
  type CreateWorkspaceResult,
  DONE_HOLD_MS,
} from './create-workspace-overlay.tsx';
import { findSwitcherTile, flyToSwitcher } from './flight.ts';

const steps: string[] = [];
let answer: CreateWorkspaceResult;
const host = {
  onCreate: vi.fn(async () => answer),
  onPersonalize: vi.fn(async () => {}),
  onCreated: vi.fn((slug: string) => void steps.push(`created ${slug}`)),
  onClose: vi.fn(() => void steps.push('closed')),
};
const name = page.getByLabelText('Name');
const create = page.getByRole('button', { name: 'Create', exact: true });

beforeEach(() => {
  answer = { slug: 'choir' };
  vi.stubGlobal('fetch', async (address: string) => {
    const slug = new URL(address, location.origin).searchParams.get('slug');
    const isTaken = slug === 'choir';
    return Response.json({ available: !isTaken, ...(isTaken && { suggestions: ['choir-2'] }) });
  });
});
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
  steps.length = 0;
  document.body.replaceChildren();
});

test('a name is needed; the first free address that follows from it is taken; blanks about it are nothing', async () => {
  await render(<CreateWorkspaceOverlay {...host} />);
  await userEvent.fill(name, '   ');
  await userEvent.click(create);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Give the workspace a name.');
  expect(host.onCreate).not.toHaveBeenCalled();
  await userEvent.click(page.getByRole('button', { name: /Say what it is for · optional/ }));
  await userEvent.fill(page.getByLabelText('What is it for?'), '  \n ');
  await userEvent.fill(name, ' Choir ');
  await expect.element(page.getByText('choir-2')).toBeVisible();
  const form = document.querySelector('form')!;
  form.requestSubmit();
  form.requestSubmit();
  await expect.poll(() => steps).toEqual(['created choir', 'closed']);
  expect(host.onCreate.mock.calls).toEqual([['Choir', 'choir-2', undefined]]);
  expect(host.onPersonalize).not.toHaveBeenCalled();
});

test.each([
  ['This address is Not Available.', 'This address is taken. Please choose another.', 1],
  ['The harbour is closed.', 'The harbour is closed.', 0],
])('a refusal, “%s”, leaves the form as it is', async (error, said, fields) => {
  answer = { error };
  await render(<CreateWorkspaceOverlay {...host} />);
  await userEvent.fill(name, 'Quay');
  await userEvent.click(create);
  await expect.element(page.getByRole('alert')).toHaveTextContent(said);
  expect(page.getByLabelText('Address', { exact: true }).elements()).toHaveLength(fields);
  await expect.element(name).toHaveValue('Quay');
  expect(steps).toEqual([]);
});

test.each([
  ['as it is', false, {}],
  ['with less motion', true, {}],
  ['inside another surface', false, { embedded: true }],
])('%s, it closes only when the service has shaped the workspace', async (_how, isStill, props) => {
  if (isStill) {
    vi.stubGlobal('matchMedia', () => ({ matches: true, addEventListener() {}, removeEventListener() {} }));
  }
  const shaped = Promise.withResolvers<void>();
  host.onPersonalize.mockReturnValueOnce(shaped.promise);
  await render(<CreateWorkspaceOverlay {...host} {...props} />);
  await userEvent.click(page.getByRole('button', { name: /Say what it is for/ }));
  await userEvent.fill(page.getByLabelText('What is it for?'), ' We sing. ');
  await userEvent.fill(name, 'Quay');
  await userEvent.click(create);
  await expect.poll(() => host.onPersonalize.mock.calls).toEqual([['choir', 'We sing.']]);
  await new Promise((resolve) => setTimeout(resolve, DONE_HOLD_MS + 50));
  expect(steps).toEqual([]);
  const isShown = page.getByText('Your workspace is ready').elements().length === 1;
  expect(isShown).toBe(!isStill && !('embedded' in props));
  shaped.reject(new Error('no model'));
  await expect.poll(() => steps).toEqual(['created choir', 'closed']);
});

const place = (testId: string, style: string) => {
  const tile = document.createElement('div');
  tile.dataset.testid = testId;
  tile.style.cssText = `position: fixed; width: 30px; height: 30px; ${style}`;
  document.body.append(tile);
  return tile;
};

test.each([
  ['the avatar', 'left: 10px; top: 10px', '', 'drive-ws-avatar'],
  ['the switcher, with the avatar out of the window', 'left: -30px; top: 10px', '', 'workspace-switcher'],
  ['the switcher, with the avatar covered', 'left: 200px; top: 200px', '', 'workspace-switcher'],
  ['nowhere, when both are too small', 'left: 10px; top: 10px; width: 3px', 'height: 3px', undefined],
])('the disc lands on %s', async (_what, avatar, switcher, landing) => {
  place('drive-ws-avatar', avatar);
  place('workspace-switcher', `left: 60px; top: 10px; ${switcher}`);
  place('a dialog', 'left: 180px; top: 180px; width: 90px; height: 90px');
  expect(findSwitcherTile()?.dataset.testid).toBe(landing);
  const disc = place('disc', 'left: 300px; top: 300px; width: 80px; height: 80px');
  disc.textContent = 'QC';
  const flight = flyToSwitcher(disc);
  const copy = document.body.lastElementChild as HTMLElement;
  expect([copy.textContent, copy.ariaHidden, disc.style.visibility]).toEqual(['QC', 'true', 'hidden']);
  const [flying] = copy.getAnimations();
  expect(flying!.effect!.getTiming().duration).toBe(landing ? 640 : 340);
  flying!.currentTime = 639;
  if (landing) {
    const [at, tile] = [copy, findSwitcherTile()!].map((one) => one.getBoundingClientRect());
    expect(Math.hypot(at!.left - tile!.left, at!.top - tile!.top, at!.width - tile!.width)).toBeLessThan(3);
  }
  await flight;
  expect(copy.isConnected).toBe(false);
});
