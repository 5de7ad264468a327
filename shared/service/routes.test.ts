import { expect, test } from 'vitest';
import { addressOfRoute } from './routes.ts';

test('a route is asked at its address, whatever its names hold', () => {
  const route = 'PATCH /workspaces/:workspace/members/:member';
  expect(addressOfRoute(route, { workspace: 'a/b c', member: '%' })).toEqual({
    method: 'PATCH',
    path: '/workspaces/a%2Fb%20c/members/%25',
  });
  expect(addressOfRoute('GET /files/*', { rest: 'a b/c?.html' }).path).toBe('/files/a%20b/c%3F.html');
  const query = { text: 'a&b', page: 0, from: undefined, to: null };
  expect(addressOfRoute('GET /posts/p_:post', { post: '1' }, query).path).toBe('/posts/p_1?text=a%26b&page=0');
});
