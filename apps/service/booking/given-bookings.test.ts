// Who hears who has booked in a private folder.
import { expect, test } from 'vitest';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';
import { pathOfPageId } from '../workspaces/page-id.ts';

const service = testService();
const STUDIO = '/workspaces/ws-harbour';

/**
 * The route holds method and path in one string, parted at its space, so a path must not contain a
 * bare one. Without a body, JSON.stringify gives undefined and nothing is sent, which a GET needs.
 * A refusal is parsed as JSON too.
 */
async function ask(person: string, route: string, body?: object) {
  const cookie = await cookieOf(service.origin, person);
  const [method, path] = route.split(' ');
  const headers = { cookie, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  return { isDone: answer.ok, said: await answer.json() };
}

test('whoever is given a private folder reads who has booked there only along with its answers', async () => {
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name: 'Practice', accessScope: 'PRIVATE' });
  const booking = { name: 'Patients', folderId: 'harbour/Practice' };
  const { dataset } = (await ask('ada', `POST ${STUDIO}/booking-datasets`, booking)).said;
  const view = await ask('ada', `POST ${STUDIO}/booking-datasets/${dataset.id}/ensure-view`);
  // A space in the path would otherwise cut it short where ask splits the route.
  const path = encodeURI(pathOfPageId(view.said.pageId));
  const reads = async (person: string) => (await ask(person, `GET /files/${path}`)).isDone;
  expect(await reads('ada')).toBe(true);
  // An editor of the workspace, a reader, and somebody from elsewhere.
  for (const person of ['ben', 'chiara', 'emil']) {
    const given = { folderId: 'harbour/Practice', emailOrUserId: `${person}@lumivex.test`, role: 'VIEWER' };
    // Read once before anything is shared, then after each of the two shares: a plain viewer's
    // share must still be refused, and only the one with responses opens the page.
    const seen = [await reads(person)];
    for (const includeResponses of [false, true]) {
      await ask('ada', `POST ${STUDIO}/share`, { ...given, includeResponses });
      seen.push(await reads(person));
    }
    // The person stands in the compared list so that a failure tells whose access differed.
    expect([person, ...seen]).toEqual([person, false, false, true]);
  }
});
