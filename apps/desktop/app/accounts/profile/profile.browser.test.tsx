import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { DISPLAY_NAME_CHANGED_EVENT, SLUG_RENAMED_EVENT } from '../../core/account/announcements.ts';
import { ProfileStep } from './profile-step.tsx';

let root: Root;
let answers: Record<string, [status: number, body: unknown]>;
let asked: string[];
const done = vi.fn();

beforeEach(() => {
  done.mockClear();
  asked = [];
  answers = {
    'slug-available': [200, { available: true }],
    profile: [200, { displayName: 'Maja', workspaceSlugRenames: [{ oldSlug: 'ada', newSlug: 'maja' }] }],
    workspaces: [200, { workspaces: [{ kind: 'PERSONAL', slug: 'maja' }] }],
  };
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit) => {
    const [path, query] = address.split('?');
    asked.push([method, path, query ?? body].filter(Boolean).join(' '));
    const [status, answer] = answers[path!.split('/').at(-1)!] ?? [500, null];
    return new Response(JSON.stringify(answer), { status });
  });
  const place = document.createElement('div');
  document.body.append(place);
  root = createRoot(place);
  flushSync(() =>
    root.render(<ProfileStep apiRoot="" headers={{}} displayName="Ada" handle="ada" onDone={done} />),
  );
});
afterEach(() => {
  flushSync(() => root.unmount());
  vi.unstubAllGlobals();
});
const find = (id: string) => document.querySelector<HTMLElement>(id)!;
const save = () => userEvent.click(find('[data-testid="profile-save"]'));

test('the service is asked once, for the name as it stands when the typing rests', async () => {
  find('input').focus();
  document.execCommand('selectAll');
  // Without a pause between the letters, however busy the machine is.
  for (const letter of 'Åda Øy') document.execCommand('insertText', false, letter);
  await vi.waitFor(() => expect(asked).toHaveLength(1));
  expect(asked[0]).toBe('GET /workspaces/slug-available slug=ada-oy&name=%C3%85da%20%C3%98y');
  answers['slug-available'] = [200, { available: false, freeName: 'Maja 2' }];
  await userEvent.fill(find('input'), 'Maja');
  await vi.waitFor(() => expect(document.body.textContent).toContain('Maja 2'));
  await save();
  expect(asked).toHaveLength(2);
  expect(document.querySelector('[role="alert"]')!.textContent).not.toBe('');
});

test('the app hears of a new name and its address; a few words never hold the person up', async () => {
  const heard: unknown[] = [];
  const hear = (event: Event) => void heard.push((event as CustomEvent).detail);
  for (const name of [SLUG_RENAMED_EVENT, DISPLAY_NAME_CHANGED_EVENT]) {
    window.addEventListener(name, hear, { once: true });
  }
  await userEvent.fill(find('input'), ' Maja ');
  await userEvent.fill(find('textarea'), 'I bake');
  await save();
  await vi.waitFor(() => expect(done).toHaveBeenCalledWith({ skipped: false, name: 'Maja' }));
  expect(asked).toContain('PATCH /account/profile {"displayName":"Maja","confirmName":true}');
  expect(asked).toContain('POST /workspaces/maja/profile/generate {"bio":"I bake"}');
  expect(heard).toEqual([[{ oldSlug: 'ada', newSlug: 'maja' }], 'Maja']);
});

test('an old name is only confirmed, a refusal is told, and skipping sends nothing', async () => {
  answers.profile = [400, { message: 'Not today' }];
  await save();
  await vi.waitFor(() => expect(document.body.textContent).toContain('Not today'));
  expect(asked).toEqual(['PATCH /account/profile {"confirmName":true}']);
  expect(done).not.toHaveBeenCalled();
  await userEvent.click(find('[data-testid="profile-skip"]'));
  expect(done).toHaveBeenCalledWith({ skipped: true, name: 'Ada' });
  expect(asked).toHaveLength(1);
});
