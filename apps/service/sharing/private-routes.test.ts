// Private folders at the top of a workspace, as people make them.
import { expect, test } from 'vitest';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';

const service = testService();

async function codeOf(person: string, route: string, body?: object): Promise<number> {
  const cookie = await cookieOf(service.origin, person);
  const [method, path] = route.split(' ');
  const headers = { cookie, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  return answer.status;
}

test('whoever saves a page while somebody else makes a private folder of its name keeps it, or hears that it wasn’t saved', async () => {
  // Each round has a name of its own, as an earlier one leaves a page or a private folder behind.
  for (let time = 0; time < 24; time++) {
    const name = `Plans ${time}`;
    const page = encodeURI(`/files/harbour/${name}/index.html`);
    const save = () => codeOf('ada', `POST ${page}`, { content: 'Hello' });
    const make = () => codeOf('ben', 'POST /folders', { parentPath: 'harbour', name, accessScope: 'PRIVATE' });
    // Both calls are under way once the array is built. Odd rounds start with the save, even ones
    // with the folder; toReversed puts the save first again.
    const asked = time % 2 ? [save(), make()] : [make(), save()].toReversed();
    const [saved, made] = await Promise.all(asked);
    const found = await codeOf('ada', `GET ${page}`);
    // One of the two wins: either Ada finds her page and no folder was made, or her save failed
    // and Ben has his folder.
    expect([saved === 200, made !== 200], `time ${time}`).toEqual([found === 200, found === 200]);
  }
});
