// What Vyr finds and makes for somebody whose own computer has the model, and who can ask for any of its steps by hand.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';

const service = testService();
const { folder } = service;

async function ask(person: string, path: string, body: object) {
  const cookie = await cookieOf(service.origin, person);
  const headers = { cookie, 'Content-Type': 'application/json' };
  const sent = { method: 'POST', headers, body: JSON.stringify(body) };
  const answer = await fetch(`${service.origin}/api/v1${path}`, sent);
  // The path is compared along with the status so that a failure shows which request it was.
  expect([path, answer.status]).toEqual([path, 200]);
  return answer.json();
}

/**
 * Begins a fresh turn for each call and takes one of its steps by hand; no reply is written, and
 * the turn isn't finished.
 */
async function callTool(
  person: string,
  name: string,
  input: object,
  target?: object,
  workspaceId = 'ws-harbour',
): Promise<string> {
  const message = { content: 'Please help', workspaceId, target };
  const { turnId } = await ask(person, '/chat/device/begin', message);
  return (await ask(person, `/chat/device/${turnId}/tool`, { name, input })).content;
}

test('a page in somebody’s private folder is there for nobody else, by whatever name it is asked for', async () => {
  await ask('ada', '/folders', { parentPath: 'harbour', name: 'Vault', accessScope: 'PRIVATE' });
  const page = { folderPath: 'harbour/Vault', fileName: 'Plan.html' };
  await ask('ada', '/files', page);
  await ask('ada', '/files/harbour/Vault/Plan.html', { content: '<p>We sell the boat</p>' });
  // The roads name the page with and without the workspace, through its folder, by a search and by
  // a listing.
  const roads = [
    ['read_file', { file: 'Vault/Plan.html' }],
    ['read_file', { file: 'harbour/Vault/Plan.html' }],
    ['read_file', { file: 'Vault' }],
    ['grep_files', { file: 'Vault/Plan.html', pattern: 'boat' }],
    ['list_files', { folder: 'Vault' }],
  ] as const;
  const told = async (person: string) => {
    const found: boolean[] = [];
    // Matches either the page's text or its line in a listing, so that one pattern serves all the
    // roads.
    for (const [name, input] of roads)
      found.push(/sell the boat|- Vault\/Plan/.test(await callTool(person, name, input)));
    return found;
  };
  // Ada's run shows that the roads do lead there; without it, Ben's row of false could come from a
  // mistake in the calls.
  expect(await told('ada')).toEqual(roads.map(() => true));
  expect(await told('ben')).toEqual(roads.map(() => false));
  // Nor does the answer tell that something is there.
  const [closed, none] = ['Vault/Plan.html', 'Fault/Plan.html'];
  // The answer may repeat the name that was asked for, so the name is swapped before comparing;
  // what is left has to be the same word for word.
  expect((await callTool('ben', 'read_file', { file: closed })).replace(closed, none)).toBe(
    await callTool('ben', 'read_file', { file: none }),
  );
});

test('a spreadsheet is made in a folder only for whoever may make files there', async () => {
  // What the tool says is left aside; the file on the disk decides. The sheet is sent as `ben.csv`
  // and looked for as `ben.html`.
  const made = async (person: string, inFolder: string) => {
    const sheet = { filename: `${person}.csv`, content: 'Day,Fee\nMonday,12' };
    await callTool(person, 'make', sheet, { folder: inFolder, kind: 'sheet' });
    return existsSync(join(folder, 'workspaces/harbour', inFolder, `${person}.html`));
  };
  await ask('ada', '/folders', { parentPath: 'harbour', name: 'To read', accessScope: 'PRIVATE' });
  const share = { folderId: 'harbour/To read', emailOrUserId: 'ben', role: 'VIEWER' };
  await ask('ada', '/workspaces/ws-harbour/share', share);
  expect([await made('ben', 'Open day'), await made('ben', ''), await made('ben', 'To read')]).toEqual([
    true,
    true,
    false,
  ]);
  expect([await made('chiara', 'Open day'), await made('chiara', '')]).toEqual([false, false]);
});

test('a quiz whose answers the panel has marked is reported with those marks', async () => {
  const asked = { name: 'Life on the coast' };
  const { datasets } = JSON.parse(await callTool('ben', 'list_datasets', asked, undefined, 'ws-ben'));
  // Gives three maxima for each dataset, in a fixed order; a column that is missing gives
  // undefined.
  const highest = datasets.map(({ columns }: { columns: { name: string; max?: number }[] }) =>
    ['score', 'maxScore', 'percent'].map((wanted) => columns.find(({ name }) => name === wanted)?.max),
  );
  // 6 of 7 points are 85.714 per cent, rounded to 85.7.
  expect(highest).toContainEqual([6, 7, 85.7]);
});
