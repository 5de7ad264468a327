import type { ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GitHubCommitOverlay } from './github-commit-overlay.tsx';
import { GitHubPullOverlay } from './github-pull-overlay.tsx';
import { GitHubRepoPicker } from './github-repo-picker.tsx';

type Answer = [status: number, body: unknown];
let answers: Record<string, Answer>;
let sent: unknown[];
let root: Root;

beforeEach(() => {
  answers = { 'GET /github/folders/f': [200, { linked: true, repo: 'me/site', branch: 'main' }] };
  sent = [];
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    if (method === 'POST') sent.push(JSON.parse(await new Response(body).text()));
    const [status, said] = answers[`${method} ${address.replace(/^.*\/api\/v1/, '')}`] ?? [404, {}];
    return Response.json(said, { status });
  });
  root = createRoot(document.body.appendChild(document.createElement('div')));
});
afterEach(() => {
  root.unmount();
  vi.unstubAllGlobals();
});

const show = (screen: ReactNode) => root.render(screen);
const text = () => document.querySelector('[role="dialog"]')?.textContent ?? '';
const says = (words: string) => vi.waitFor(() => expect(text()).toContain(words));
const find = <El extends HTMLElement = HTMLElement>(selector: string) =>
  vi.waitFor(() => {
    const found = document.querySelector<El>(selector);
    expect(found).toBeTruthy();
    return found!;
  });
function type(field: HTMLTextAreaElement, words: string): void {
  Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')!.set!.call(field, words);
  field.dispatchEvent(new Event('input', { bubbles: true }));
}
const commit = (onSuccess = vi.fn()) => {
  show(<GitHubCommitOverlay folderId="f" folderName="Site" onSuccess={onSuccess} onClose={() => {}} />);
  return onSuccess;
};

test.each<[Answer, string]>([
  [[200, { linked: false }], 'This folder is not linked to a GitHub repo.'],
  [[404, {}], 'Failed to load folder link (404)'],
  [[403, { message: 'Not yours' }], 'Not yours'],
])('a folder whose link answers %j can’t be committed', async (answer, words) => {
  answers['GET /github/folders/f'] = answer;
  commit();
  await says(words);
  expect(document.querySelector('[data-testid="github-commit-send"]')).toBeNull();
});

test('a commit needs words; what others did meanwhile is replaced only when the person says so', async () => {
  const done = commit();
  const field = await find<HTMLTextAreaElement>('textarea');
  const send = await find('[data-testid="github-commit-send"]');
  await vi.waitFor(() => expect(field.value).toBe('Update from Site'));
  type(field, '  ');
  send.click();
  type(field, ' New hours ');
  answers['POST /github/folders/f/commit'] = [409, {}];
  await vi.waitFor(() => expect(send.matches(':enabled')).toBe(true));
  send.click();
  await says('Commit failed (409)');
  expect(document.querySelector('[data-testid="github-force"]')).toBeNull();
  answers['POST /github/folders/f/commit'] = [409, { message: 'The branch has MOVED upstream' }];
  send.click();
  const force = await find('[data-testid="github-force"]');
  force.click();
  await vi.waitFor(() => expect(force.ariaChecked).toBe('true'));
  answers['POST /github/folders/f/commit'] = [200, { url: 'https://x.test/c', commitSha: 'abcdef012345' }];
  send.click();
  await says('abcdef0');
  expect(done).toHaveBeenCalledExactlyOnceWith({ url: 'https://x.test/c', sha: 'abcdef012345' });
  const told = { message: 'New hours', force: false };
  expect(sent).toEqual([told, told, { ...told, force: true }]);
});

test('nothing is pulled before the person has agreed to it', async () => {
  answers['POST /github/folders/f/pull'] = [500, {}];
  show(<GitHubPullOverlay folderId="f" folderName="Site" onClose={() => {}} />);
  const send = await find('[data-testid="github-pull-send"]');
  send.click();
  expect(sent).toEqual([]);
  (await find('input[type="checkbox"]')).click();
  await vi.waitFor(() => expect(send.matches(':enabled')).toBe(true));
  send.click();
  await says('Pull failed (500)');
  answers['POST /github/folders/f/pull'] = [200, { changed: 3, commitSha: 'a' }];
  send.click();
  await says('3');
});

test('whoever has connected an account imports a repository, from its usual branch unless told otherwise', async () => {
  answers['GET /github/repos'] = [200, { connected: false, repos: [] }];
  const onImport = vi.fn(async () => {});
  const connect = vi.fn(async () => {
    const repos = ['me/site', 'me/notes'].map((fullName) => ({
      fullName,
      defaultBranch: 'main',
      branches: ['main', 'next'],
    }));
    answers['GET /github/repos'] = [200, { connected: true, repos }];
    return true;
  });
  show(<GitHubRepoPicker connect={connect} onImport={onImport} onClose={() => {}} />);
  (await find('[data-testid="github-connect"]')).click();
  const button = await find('[data-testid="github-import"]');
  button.click();
  const [site, notes] = document.querySelectorAll<HTMLElement>('input[type="radio"]');
  site!.click();
  await vi.waitFor(() => expect(button.matches(':enabled')).toBe(true));
  button.click();
  await vi.waitFor(() => expect(onImport).toHaveBeenCalledExactlyOnceWith({ repo: 'me/site', branch: 'main' }));
  notes!.click();
  const branch = document.querySelectorAll('select')[1]!;
  branch.value = 'next';
  branch.dispatchEvent(new Event('change', { bubbles: true }));
  await vi.waitFor(() => {
    button.click();
    expect(onImport).toHaveBeenLastCalledWith({ repo: 'me/notes', branch: 'next' });
  });
});
