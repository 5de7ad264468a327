// Which route answers a request, and whom it refuses.
import { expect, test } from 'vitest';
import { answerCalls } from './answer-calls.ts';
import { everybody, members, type Routes, signedIn, type World } from './area.ts';

/**
 * `ada` and `chiara` stand on either side of the EDITOR that the team route asks for. `ben` has no
 * role here at all, so he gets 404 where chiara gets 403.
 */
const workspaces = [{ id: 'ws-harbour', slug: 'harbour', roles: { ada: 'OWNER', chiara: 'VIEWER' } }];
const sessions = {
  isShut: () => false,
  // Without the header this is null, and so is the call's `person`.
  whoAsks: (headers: Headers) => headers.get('asker') && { id: headers.get('asker') },
};
const world = { workspaces, sessions } as unknown as World;

/**
 * The widest route stands first, and `:page` before `newest`, so a finder that took the first
 * match would fail the rows below.
 */
const PAGES: Routes = {
  '* /*': signedIn(() => 'the rest'),
  'GET /pages/:page': everybody(({ param }) => `page ${param('page')}`),
  'GET /pages/newest': everybody(() => 'newest'),
  '* /pages/*': everybody(({ param }) => `below ${param('*')}`),
};
const TEAM: Routes = {
  'POST /teams/:workspace/plan': members('EDITOR', async ({ workspace, json }) => [
    workspace.slug,
    await json(),
  ]),
};
const answer = answerCalls(world, [PAGES, TEAM]);

// `%E0` is an unfinished UTF-8 sequence: `param` throws a URIError, which `refusedFor` turns into
// 404.
test.each([
  ['a word before a name', 'GET /pages/newest', 'ada', 'newest'],
  ['a name, decoded', 'GET /pages/two%20words', null, 'page two words'],
  ['a name that doesn’t decode', 'GET /pages/%E0', 'ada', 404],
  ['another method', 'PUT /pages/newest', null, 'below newest'],
  ['a star for many segments', 'GET /pages/a/b', null, 'below a/b'],
  ['a star for nothing', 'GET /pages', null, 'below '],
  ['what is no part of the name', 'GET /pagesize', 'ada', 'the rest'],
  ['a stranger', 'GET /pagesize', null, 401],
  ['a member by the workspace’s id', 'POST /teams/ws-harbour/plan', 'ada', ['harbour', { day: 1 }]],
  ['a role that is too low', 'POST /teams/harbour/plan', 'chiara', 403],
  ['somebody from outside', 'POST /teams/harbour/plan', 'ben', 404],
])('%s', async (_what, line, asker, expected) => {
  const [method, path] = line.split(' ');
  const headers: HeadersInit = asker ? { asker } : {};
  // The `Request` constructor throws when a GET has a body.
  const body = method === 'POST' ? '{"day":1}' : null;
  const got = await answer(new Request(`http://service.test/api/v1${path}`, { method, headers, body }));
  expect(got.ok ? await got.json() : got.status).toEqual(expected);
});

// `:page` and `:name` differ only in name. The clash throws while the tables are put together,
// before any request.
test('two areas can’t answer the same requests', () => {
  const other = { 'GET /pages/:name': everybody(() => null) };
  expect(() => answerCalls(world, [PAGES, other])).toThrow('GET /pages/:');
});
