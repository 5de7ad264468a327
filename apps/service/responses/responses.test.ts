// The answers to a page, a folder and a workspace, for those who work there.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import type { ResponsesForms, ResponsesList, ScopeInfo } from '#shared/responses/routes.ts';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';
import { pageIdOf } from '../workspaces/page-id.ts';

/**
 * One service serves all tests here, so a page that one test writes is there for the later ones
 * too.
 */
const service = testService();

async function ask<Answer>(person: string, path: string): Promise<Answer> {
  const cookie = await cookieOf(service.origin, person);
  const answer = await fetch(`${service.origin}/api/v1${path}`, { headers: { cookie } });
  // A refusal comes back as its bare status number, behind the cast, so a test can compare the
  // result with 403 directly.
  return (answer.ok ? answer.json() : answer.status) as Promise<Answer>;
}

test('above the answers to what a chat has made stand the workspace and the page alone', async () => {
  const page = 'harbour/.chat/ada/th1/Sign-up.html';
  mkdirSync(join(service.folder, 'workspaces', dirname(page)), { recursive: true });
  // Written straight into the folder of the running service, without a request that announces it.
  // The id is worked out from the same path, so both must agree.
  writeFileSync(join(service.folder, 'workspaces', page), '<p>Sign up</p>');
  const info = await ask<Required<ScopeInfo>>('ada', `/pages/${pageIdOf(page)}/responses/scope-info`);
  expect(info.breadcrumb).toEqual(['Harbour Studio', 'Sign-up']);
  expect(info.nodes.map(({ type }) => type)).toEqual(['workspace', 'page']);
});

test('a page’s answers are found from the folder and the workspace around it', async () => {
  const base = `/pages/${pageIdOf('harbour/Open day/index.html')}/responses`;
  const info = await ask<Required<ScopeInfo>>('ben', `${base}/scope-info`);
  expect(info.breadcrumb).toEqual(['Harbour Studio', 'Open day', 'Main Page']);
  expect(info.nodes.map(({ type }) => type)).toEqual(['workspace', 'folder', 'page']);
  // The limit cuts the list to one answer, but total still counts them all, which is why it can be
  // above ten.
  const own = await ask<ResponsesList>('ben', `${base}?limit=1`);
  expect(own.total).toBeGreaterThan(10);
  const all = await ask<ResponsesList>('ben', '/workspaces/ws-harbour/responses?limit=1');
  expect(all.total).toBeGreaterThanOrEqual(own.total);
  // Taking forms out leaves the fields beside it, among them the site's facts that the area merges
  // in.
  const { forms, ...page } = await ask<ResponsesForms>('ben', `${base}/forms`);
  expect(page).toMatchObject({
    published: true,
    visibility: 'public',
    publicUrl: expect.stringContaining('Open'),
  });
  // This value is set by the area for the person who asks, after the desktop's route has answered.
  expect(forms[0]!.permissions.edit).toBe(true);
  // Somebody without a scope here is refused before answers are read, for the page as for the
  // whole workspace.
  expect(await ask('chiara', base)).toBe(403);
  expect(await ask('chiara', '/workspaces/ws-harbour/responses')).toBe(403);
});
