// Who gets what isn't everybody's, by whichever road: one table for all who may ask.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { thumbId } from '../../desktop/main/local-api/reading/listing.ts';
import { testService } from '../test-service.ts';
import { pageIdOf, pathOfPageId } from '../workspaces/page-id.ts';

/**
 * Ada owns the studio. Ben edits there, Chiara reads, Emil has never belonged to it, and Dana ran it until she was removed. What is
 * "for some" is for people whom Ada has named, and Dana was one of them.
 */
const TABLE = `
                                           Ada  Ben  Chiara  Emil  guest  Dana
reads answers that are for all who work     x    x     -      -      -     -
reads answers for some                      x    -     -      -      -     -
deletes what they may only read             x    -     -      -      -     -
learns Emil’s address from his id           -    -     -      x      -     -
finds these in the list of forms            x    -     -      -      -     -
hears of them from Vyr                      x    -     -      -      -     -
sees their chart in a common page           -    -     -      -      -     -
sees the chart of the others there          x    x     -      -      -     -
sees their chart in Ada’s private page      x    -     -      -      -     -
offers them to another workspace            x    -     -      -      -     -
deletes them with a class                   x    -     -      -      -     -
moves them to a workspace of their own      x    -     -      -      -     -
opens the list of who has booked, for some  x    -     -      -      -     -
changes the hours of that booking           x    -     -      -      -     -
shares the folder with that list            -    -     -      -      -     -
has a link to it                            -    -     -      -      -     -
puts it on the web                          -    -     -      -      -     -
guesses the address of its small picture    -    -     -      -      -     -
is read a private page by Vyr               x    -     -      -      -     -
mends a private page as one of the staff    -    -     -      -      -     -
sees a private picture in a common page     -    -     -      -      -     -
has Vyr make a sheet in a common folder     x    x     -      -      -     -
has Vyr go on with what was begun before    x    x     -      -      -     -
hears by publishing what is in a vault      -    -     -      -      -     -
mails a page in the service’s name          x    x     x      -      -     -
sends a page to a colleague privately       x    x     x      x      -     x
makes a link that leads into their account  -    -     -      -      x     -
asks the studio’s owner for a page          x    x     x      x      -     x
looks people up by their phone numbers      x    x     x      x      -     x
`;

const STUDIO = '/workspaces/ws-harbour';
/**
 * The booking that beforeAll makes is looked for in the view of this dataset, which is closed to
 * all but its members afterwards.
 */
const BOOKING = '0b1f6a52-7c1e-4d0a-9f3e-5a2c8d417e60';
/**
 * The order is that of the columns in TABLE, since the marks are filled in from left to right.
 * Turned round, it also decides who tries first.
 */
const PEOPLE = ['Ada', 'Ben', 'Chiara', 'Emil', 'guest', 'Dana'];
const service = testService();
const { folder } = service;
/**
 * Whoever has no entry here, such as 'nobody', asks without signing in.
 */
const tokens = new Map<string, string>();
/**
 * Write keys by the name of the form. The roads read them when they are called, after beforeAll
 * has filled them.
 */
const keys = new Map<string, string>();
const ids = new Map<string, string>();
/** The edits that Vyr had begun for each before Dana was removed. */
const begun = new Map<string, string>();
let bookedPage: string;

/**
 * A refusal doesn't throw: isDone tells whether the status was a success, and text is there in
 * either case. What doesn't begin like a JSON object or list gives an empty `said`, so fields
 * taken from it are undefined.
 */
async function ask(person: string, route: string, body?: object, headers = {}) {
  const [method, path] = route.split(' ');
  const token = tokens.get(person);
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers: {
      'Content-Type': 'application/json',
      ...(token && { Authorization: `Bearer ${token}` }),
      ...headers,
    },
    body: body && JSON.stringify(body),
  });
  const text = await answer.text();
  return { isDone: answer.ok, text, said: /^[[{]/.test(text) ? JSON.parse(text) : {} };
}

/** A page with a form, and one answer to it. */
async function collect(name: string, isForSome: boolean): Promise<void> {
  // The page is written twice: the form is registered for its path first, and only then is there a
  // key to put into its HTML.
  const pagePath = `harbour/${name}/index.html`;
  await ask('Ada', `POST /files/${pagePath}`, { content: '<p>Form</p>' });
  const form = { pagePath, formId: 'f', title: name, fields: [{ name: 'pay' }] };
  const { writeKey } = (await ask('Ada', 'POST /form-keys', form)).said;
  await ask('Ada', `POST /files/${pagePath}`, { content: `<form data-key="${writeKey}"></form>` });
  keys.set(name, writeKey);
  // Somebody without an account answers. 'threepence' is the word by which the roads tell that a
  // person has seen this answer.
  await ask('nobody', `POST /ds/${writeKey}`, { data: { responses: { pay: 'threepence' } } });
  const { said } = await ask('Ada', 'GET /datasets?workspaceId=ws-harbour');
  // The form's title has become the name of its dataset. If none is found, taking the id out of
  // undefined throws, and the preparation stops here.
  const { id } = said.find((one: { name: string }) => one.name === name);
  ids.set(name, id);
  if (isForSome) await closeToOthers(id);
}

/**
 * Dana is named as an editor before the dataset is narrowed to its members. Her removal from the
 * workspace must therefore be enough to take the answers from her, although she was let in by
 * name.
 */
async function closeToOthers(dataset: string): Promise<void> {
  await ask('Ada', `POST /datasets/${dataset}/members`, { userId: 'dana', role: 'EDITOR' });
  await ask('Ada', `PATCH /datasets/${dataset}/access-scope`, { accessScope: 'MEMBERS' });
}

/**
 * Gives a route for ask, with the page's id encoded because it stands as one part of the path.
 */
const answersTo = (name: string) =>
  `GET /pages/${encodeURIComponent(pageIdOf(`harbour/${name}/index.html`))}/responses`;
/**
 * The key says whose answers are wanted, and pagePath in which page the chart stands. The roads
 * vary both: the same key may give something in one page and nothing in another.
 */
const chartIn = (page: string, of = 'Pay') =>
  `GET /ds/${keys.get(of)}?pagePath=${encodeURIComponent(`harbour/${page}`)}`;

/**
 * A tool is called within a turn, so one is begun first and its id goes into the second route.
 * What comes back is the raw text of the tool's answer, in which the roads look for words.
 */
async function callVyr(person: string, name: string, input: object, target?: object): Promise<string> {
  const message = { content: 'Please help', workspaceId: 'ws-harbour', target };
  const { turnId } = (await ask(person, 'POST /chat/device/begin', message)).said;
  return (await ask(person, `POST /chat/device/${turnId}/tool`, { name, input })).text;
}

/** Ada gives a class the page, and a student answers. Whether the answer goes with the class. */
async function deletesWithClass(person: string): Promise<boolean> {
  const pageId = pageIdOf('harbour/Pay/index.html');
  // Each run has a class of its own, so that one person's attempt doesn't use up what the next one
  // is to delete.
  const { id } = (await ask('Ada', 'POST /classes', { pageId, name: `Of ${person}`, names: ['Tom'] })).said;
  const given = (await ask('Ada', 'POST /assignments', { classId: id, pageId, publishIfNeeded: true })).said;
  const { students } = (await ask('nobody', `GET ${given.link}`)).said;
  const picked = await ask('nobody', `POST ${given.link}/pick`, { ref: students[0].ref, device: person });
  const answer = { data: { responses: { pay: 'a penny' } } };
  // The answer is sent with the address from Tom's pick as its referer, as if it came from the
  // page that he was led to.
  await ask('nobody', `POST /ds/${keys.get('Pay')}`, answer, { referer: picked.said.url });
  // Ada counts, whoever deletes, so the number doesn't depend on what that person may see.
  const count = async () => (await ask('Ada', answersTo('Pay'))).said.submissions.length;
  const before = await count();
  await ask(person, `DELETE /classes/${id}?deleteAnswers=true`);
  // The answers are counted, as the request might succeed and leave them there. 7 before and 6
  // after give true, 7 and 7 give false.
  return (await count()) < before;
}

/**
 * The callers take the result apart at once. Everybody in PEOPLE, the guest included, needs a
 * personal workspace, or the test ends with an error instead of a '-'.
 */
async function homeOf(person: string): Promise<{ id: string; slug: string }> {
  const own = (await ask(person, 'GET /workspaces')).said;
  return own.find(({ kind }: { kind: string }) => kind === 'PERSONAL');
}

/** As the feed shows his id: by a list of their own, and by a folder of their own. */
async function learnsAddress(person: string): Promise<boolean> {
  const { id, slug } = await homeOf(person);
  const list = (await ask(person, 'POST /datasets', { name: 'List', workspaceId: id })).said;
  // Only the id is given here and in the share below, so an address in the replies must come from
  // the service.
  await ask(person, `POST /datasets/${list.id}/members`, { userId: 'emil', role: 'READER' });
  await ask(person, 'POST /folders', { parentPath: slug, name: 'Bait' });
  const share = { folderId: `${slug}/Bait`, emailOrUserId: 'emil', role: 'VIEWER' };
  await ask(person, `POST /workspaces/${id}/share`, share);
  const members = await ask(person, `GET /datasets/${list.id}/members`);
  const { text } = await ask(person, `GET /workspaces/${id}/share?path=${slug}/Bait`);
  // One of the two replies is enough. Emil finds his own address, which is why the table has an
  // 'x' for him.
  return `${members.text} ${text}`.includes('emil@');
}

/**
 * A move that succeeds takes harbour/Bonus away. The row that offers this folder to others
 * therefore stands further up in TABLE.
 */
async function movesHome(person: string): Promise<boolean> {
  const { slug } = await homeOf(person);
  const move = { sourcePath: 'harbour/Bonus', destWorkspaceSlug: slug, mode: 'move' };
  return (await ask(person, 'POST /files/transfer-folder', move)).isDone;
}

async function offers(person: string): Promise<boolean> {
  // Emil would otherwise offer the folder to his own workspace, so his offer goes to Chiara's.
  const destWorkspaceId = person === 'Emil' ? 'ws-chiara' : 'ws-emil';
  const offer = { sourcePaths: ['harbour/Bonus'], destWorkspaceId };
  return (await ask(person, 'POST /folder-deliveries', offer)).isDone;
}

/**
 * One way to try for each row. The keys must be the first column of TABLE to the letter, because
 * the test looks them up by it and a name without a road throws. True means that the person got
 * it; where a request may succeed and still hold back what matters, a road looks for a word in the
 * text instead of the status.
 */
const ROADS: Record<string, (person: string) => Promise<boolean>> = {
  'reads answers that are for all who work': async (person) =>
    (await ask(person, answersTo('Lunch'))).text.includes('threepence'),
  'reads answers for some': async (person) => (await ask(person, answersTo('Pay'))).text.includes('threepence'),
  async 'deletes what they may only read'(person) {
    // Tries to open the dataset to the whole workspace before deleting it. Ben, who is a reader
    // there, must not get further by this detour. Ada's attempt removes the dataset for good.
    await ask(person, `PATCH /datasets/${ids.get('Tips')}/access-scope`, { accessScope: 'WORKSPACE' });
    return (await ask(person, `DELETE /datasets/${ids.get('Tips')}`)).isDone;
  },
  'learns Emil’s address from his id': learnsAddress,
  'finds these in the list of forms': async (person) =>
    (await ask(person, 'GET /datasets/hub?workspaceId=ws-harbour')).text.includes('"Pay"'),
  'hears of them from Vyr': async (person) =>
    (await callVyr(person, 'query_data', { datasetId: 'Pay' })).includes('threepence'),
  'sees their chart in a common page': async (person) =>
    (await ask(person, chartIn('Notes/index.html'))).text.includes('threepence'),
  'sees the chart of the others there': async (person) =>
    (await ask(person, chartIn('Notes/index.html', 'Lunch'))).text.includes('threepence'),
  'sees their chart in Ada’s private page': async (person) =>
    (await ask(person, chartIn('Vault/Plan.html'))).text.includes('threepence'),
  'offers them to another workspace': offers,
  'deletes them with a class': deletesWithClass,
  'moves them to a workspace of their own': movesHome,
  'opens the list of who has booked, for some': async (person) =>
    (await ask(person, `GET /files/${encodeURI(bookedPage)}`)).text.includes('Mia Berg'),
  'changes the hours of that booking': async (person) =>
    (await ask(person, `PATCH ${STUDIO}/booking-datasets/${BOOKING}/profile`, { city: 'Quay' })).isDone,
  'shares the folder with that list': async (person) => {
    const share = { folderId: 'harbour/.data', emailOrUserId: 'emil@lumivex.test', role: 'VIEWER' };
    return (await ask(person, `POST ${STUDIO}/share`, share)).isDone;
  },
  'has a link to it': async (person) =>
    (await ask(person, 'POST /share-links', { path: 'harbour/.data', role: 'VIEWER' })).isDone,
  async 'guesses the address of its small picture'(person) {
    const content = `data:image/jpeg;base64,${Buffer.from([0xff, 0xd8, 0xff, 0xe0, 0, 0]).toString('base64')}`;
    // The picture has to be there, or a refusal would prove nothing: the request could fail just
    // because nothing lies at that address.
    expect((await ask('Ada', 'POST /thumbnails', { path: bookedPage, content })).isDone).toBe(true);
    // The id is made from the path within the workspace, so the leading 'harbour/' is cut off.
    const id = thumbId(bookedPage.slice('harbour/'.length));
    return (await ask(person, `GET /thumbnails/harbour/${id}.jpg`)).isDone;
  },
  'puts it on the web': async (person) =>
    (await ask(person, `POST ${STUDIO}/folders/.data/publish`, {})).isDone,
  'is read a private page by Vyr': async (person) =>
    (await callVyr(person, 'read_file', { file: 'Vault/Plan.html' })).includes('sell the boat'),
  async 'mends a private page as one of the staff'(person) {
    const id = encodeURIComponent(pageIdOf('harbour/Vault/Plan.html'));
    // Puts a space in place of a space, and as a dry run, so the page stays as it is even for
    // somebody who gets through. What counts is whether the reply shows its text.
    const look = { edits: [{ find: ' ', replace: ' ' }], dryRun: true };
    return (await ask(person, `POST /sys-admin/pages/${id}/repair`, look)).text.includes('boat');
  },
  'sees a private picture in a common page': async (person) =>
    (await ask(person, 'GET /preview/harbour/Vault/scan.png?pagePath=harbour/Notes/index.html')).isDone,
  async 'has Vyr make a sheet in a common folder'(person) {
    const sheet = { filename: `${person}.csv`, content: 'Day,Fee\nMonday,12' };
    // The reply isn't used. Ada looks afterwards whether the page is there, and as it bears the
    // person's name, nobody is credited with another's sheet.
    await callVyr(person, 'make', sheet, { folder: 'Notes', kind: 'sheet' });
    return (await ask('Ada', `GET /files/harbour/Notes/${person}.html`)).isDone;
  },
  'has Vyr go on with what was begun before': async (person) =>
    (await ask(person, `POST /ai/page-edit-inline/device/${begun.get(person)}/progress`, {})).isDone,
  'hears by publishing what is in a vault': async (person) =>
    (await ask(person, `GET ${STUDIO}/folders/harbour/publish/files`)).text.includes('Vault'),
  async 'mails a page in the service’s name'(person) {
    // The page lies in the common folder, so this row is about who may send mail and not about a
    // private page.
    const page = encodeURIComponent(pageIdOf('harbour/Notes/index.html'));
    const mail = { to: ['mia@example.com'], subject: 'Notes', message: 'Here they are' };
    return (await ask(person, `POST /pages/${page}/email/file`, mail)).isDone;
  },
  async 'sends a page to a colleague privately'(person) {
    const people = [{ email: 'ben@lumivex.test', role: 'view' }];
    return (await ask(person, 'POST /private-share/shares', { people })).isDone;
  },
  'makes a link that leads into their account': async (person) =>
    (await ask(person, 'POST /auth/handoff', {})).isDone,
  async 'asks the studio’s owner for a page'(person) {
    const link = `${service.origin}/app/harbour/Notes/index.html`;
    return (await ask(person, 'POST /access-requests', { link, role: 'VIEWER', message: 'Please' })).isDone;
  },
  'looks people up by their phone numbers': async (person) =>
    (await ask(person, 'POST /teammate/grow/match', { hashes: [] })).isDone,
};

// Dana is still a member during all of this and is removed by the last step. What she is to lose
// has to be set up before that, and the forms come before the pages that carry their keys.
beforeAll(async () => {
  for (const person of PEOPLE) {
    const account = { email: `${person}@lumivex.test`, password: 'x' };
    // The guest has no address to sign in with and gets a token from a route of its own.
    const route = person === 'guest' ? 'POST /auth/guest' : 'POST /auth/login';
    tokens.set(person, (await ask('nobody', route, account)).said.token);
  }
  await collect('Lunch', false);
  await collect('Pay', true);
  await collect('Bonus', true);
  await collect('Tips', true);
  // Makes Ben a reader of Tips, for the row about deleting what one may only read.
  await ask('Ada', `POST /datasets/${ids.get('Tips')}/members`, { userId: 'ben', role: 'READER' });

  await ask('Ada', 'POST /folders', { parentPath: 'harbour', name: 'Vault', accessScope: 'PRIVATE' });
  // Both keys stand in the private page and in the common one, so the place alone makes the
  // difference. The sentence about the boat is what the roads for the private page look for.
  const chart = `<p data-keys="${keys.get('Pay')} ${keys.get('Lunch')}">We sell the boat</p>`;
  for (const page of ['Vault/Plan.html', 'Notes/index.html'])
    await ask('Ada', `POST /files/harbour/${page}`, { content: chart });
  const vault = join(folder, 'workspaces/harbour/Vault');
  mkdirSync(vault, { recursive: true });
  // Put straight into the service's folder on disk. The content needn't be a real picture, since
  // the road asks only for the status.
  writeFileSync(join(vault, 'scan.png'), 'passport');

  const { services } = (await ask('nobody', 'GET /booking-cards/bk_colour')).said;
  // Takes the first day and time that the card offers, so the test is not tied to a date.
  const [{ date, times }] = services[0].days;
  const wish = { service: services[0].name, date, time: times[0], name: 'Mia Berg' };
  await ask('nobody', 'POST /booking-cards/bk_colour/bookings', wish);
  // Ben opens the list while he still may. Done after the next step, this would fail, and
  // bookedPage with it; the table says that he can't read the page any more.
  const view = await ask('Ben', `POST ${STUDIO}/booking-datasets/${BOOKING}/ensure-view`);
  bookedPage = pathOfPageId(view.said.pageId);
  await closeToOthers(BOOKING);

  for (const person of PEOPLE) {
    const edit = { pagePath: `harbour/Drafts/${person}.html`, prompt: 'Make it shorter' };
    await ask('Ada', `POST /files/${edit.pagePath}`, { content: '<p>A long story</p>' });
    // Everybody begins an edit on a page of their own. Where this is refused, the id is undefined
    // and the later attempt to go on leads nowhere.
    begun.set(person, (await ask(person, 'POST /ai/page-edit-inline/device/begin', edit)).said.jobId);
  }
  // Shows that Dana had both the edit and the answers until now. Without this, her '-' in the
  // table could also mean that she never got them.
  expect([begun.get('Dana'), (await ask('Dana', answersTo('Pay'))).text]).toEqual([
    expect.any(String),
    expect.stringContaining('threepence'),
  ]);
  await ask('Ada', `DELETE ${STUDIO}/members/dana`);
});

test('everybody gets what the table says, and nothing else', async () => {
  // Leaves out the line with the names; the rows are gone through from top to bottom, and some use
  // up what they are about.
  const [, ...lines] = TABLE.trim().split('\n');
  const found: string[] = [];
  for (const line of lines) {
    // Two or more spaces end the name of a row, so the name itself may have only single ones.
    const [what = ''] = line.split(/ {2,}/);
    const gets = new Map<string, boolean>();
    // Ada comes last: what she takes is gone.
    for (const person of PEOPLE.toReversed()) gets.set(person, await ROADS[what]!(person));
    const marks = PEOPLE.map((person) => (gets.get(person) ? 'x' : '-'));
    // Replaces each mark that stands alone between spaces or at the end and keeps the spacing. If
    // Ben got what only Ada should, 'x    -' would become 'x    x', and the difference reads like
    // the table itself.
    found.push(line.replace(/(?<= )[x-](?= |$)/g, () => marks.shift()!));
  }
  // Compared at the very end, so that one run shows all cells that differ.
  expect(found).toEqual(lines);
});
