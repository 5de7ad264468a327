/*
 * Plays both sides of a chat through `LocalChats.route`: the app's windows, through `ask`, and the
 * device that runs the model, through `step`. A turn opens with `begin`, whose answer carries the
 * `turnId` that each later step needs; `tool` calls may follow, and `finish` stores the reply and
 * closes the turn. What was kept is then read back from the thread or from disk. Each test has its
 * own folder in `root`, so it can place workspace files there beforehand or remove stored ones to
 * provoke a failure.
 */
import { randomUUID } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DeviceTurn } from '#shared/chat/device-turn.ts';
import type { ApiCall } from '../local-api/api-call.ts';
import { LocalStore } from '../workspace/local-store.ts';
import { LocalChats } from './local-chats.ts';
import { type DeviceTurnState, LiveTurns } from './tools/live-turns.ts';

let root: string;
let chats: LocalChats;
const identity = () => ({ user: null, cloudWorkspaces: [], localName: 'Mine', seenAnnouncements: [] });
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lx-chat-'));
  chats = new LocalChats({ store: new LocalStore(root, { moveToTrash: async () => {} }), identity, log() {} });
});
// No queue is drained before this, and some tests leave a turn open. The retries help where the
// folder is still busy or being written to.
afterEach(() => rmSync(root, { recursive: true, force: true, maxRetries: 3 }));

/**
 * Answers as a client would see them: a status of 400 or more becomes a rejection that carries
 * `status` and the message. A call that the chats don't take stays `null`, which the tests tell
 * apart from an error.
 */
async function ask<T = Record<string, never>>(
  method: string,
  path: string,
  body: object = {},
  fromDevice = false,
): Promise<T> {
  const call = { method, path, frame: null, fromDevice, json: () => body } as unknown as ApiCall;
  const answer = await chats.route(call);
  const value = answer && JSON.parse(answer.body as string);
  if (answer && answer.status >= 400) throw Object.assign(new Error(value.message), { status: answer.status });
  return value;
}
/**
 * Sets `fromDevice`, without which the steps of a turn answer 404.
 */
const step = <T>(path: string, body: object) => ask<T>('POST', `/chat/device/${path}`, body, true);

test('a message begins a turn, in which the model reads and makes files, and the reply stays', async () => {
  writeFileSync(join(root, 'Ferry.md'), '# Times\nThe last boat leaves at nine.');
  const { attachment } = await ask<{ attachment: { id: string } }>('POST', '/chat/attachments', {
    fileName: 'fees.txt',
    dataBase64: Buffer.from('12 EUR').toString('base64'),
  });
  const begun = { content: 'When does it leave? Write it into a Word document', attachments: [attachment.id] };
  const turn = await step<DeviceTurn>('begin', begun);
  expect(turn).toMatchObject({ making: 'Word (.docx)', events: [{ type: 'start' }] });
  // The attachment's text stands in front of the person's words, within the same message of the
  // history.
  expect(turn.history[0]!.content).toMatch(/^<attached_files>\n<file name="fees\.txt"[^>]*>\n12 EUR\n/);
  // The thread's turn is still open, so a second message is turned down until `finish` or a stop.
  await expect(step('begin', { threadId: turn.threadId, content: 'And?' })).rejects.toMatchObject({
    status: 409,
  });

  const call = (name: string, input: object) =>
    step<{ content: string; events: object[] }>(`${turn.turnId}/tool`, { name, input });
  expect((await call('search_knowledge_base', { query: 'last boat' })).content).toContain('leaves at nine');
  // The name is found in spite of its capital letter, and the lines come back numbered.
  expect((await call('read_chat_file', { name: 'Fees.txt' })).content).toBe('fees.txt\n1: 12 EUR');
  // An unknown tool is an answer with `isError`, not a failed request, so the turn goes on and the
  // next call works.
  expect(await call('delete_all', {})).toMatchObject({ isError: true });
  expect((await call('make', { filename: 'times.md', content: 'At nine' })).events).toMatchObject([
    { type: 'artifact', artifact: { name: 'times.md', saved: false } },
  ]);
  const { events } = await step<{ events: object[] }>(`${turn.turnId}/finish`, {
    text: 'At nine.',
    replies: ['And back?'],
    status: 'complete',
  });
  expect(events).toMatchObject([{ type: 'done', message: { content: 'At nine.', replies: ['And back?'] } }]);
  // `finish` has closed the turn, so its id no longer leads anywhere.
  await expect(step(`${turn.turnId}/tool`, { name: 'make' })).rejects.toMatchObject({ status: 404 });

  const thread = await ask<{ messages: object[]; artifacts: { id: string; kind: string }[] }>(
    'GET',
    `/chat/threads/${turn.threadId}`,
  );
  expect(thread.messages).toMatchObject([{ role: 'user' }, { status: 'complete', content: 'At nine.' }]);
  const made = thread.artifacts.find(({ kind }) => kind === 'file')!;
  // What `make` produced was marked `saved: false`. Saving puts it at the top of the workspace,
  // `~local`, and the artifact then goes by its path there.
  expect(await ask('POST', `/chat/artifacts/${made.id}/save`, { destPath: '~local' })).toMatchObject({
    artifact: { path: '~local/times.md', saved: true },
  });
});

test('a reply that is stopped from another window keeps what was written of it', async () => {
  const { threadId, turnId } = await step<DeviceTurn>('begin', { content: 'Boats?' });
  // Not awaited yet: the stop is answered only after the `finish` below, so waiting here would
  // hold up the step it needs.
  const stopping = ask('POST', `/chat/threads/${threadId}/stop`);
  // Tool calls go through until the stop has arrived and get 404 from then on. Polling for that
  // makes sure that `finish` comes after the stop.
  await expect.poll(() => step(`${turnId}/tool`, { name: 'make' }).catch(({ status }) => status)).toBe(404);
  // A stopped turn refuses tools but still takes `finish`; otherwise the text written so far would
  // be lost. The reply is stored as complete.
  await step(`${turnId}/finish`, { text: 'The last one', status: 'stopped' });
  expect(await stopping).toEqual({ stopped: true });
  const { messages } = await ask<{ messages: object[] }>('GET', `/chat/threads/${threadId}`);
  expect(messages[1]).toMatchObject({ content: 'The last one', status: 'complete' });
});

test('a reply that is stopped while a tool runs stays stopped, and its text is kept', async () => {
  const turns = new LiveTurns(() => {});
  const turnId = randomUUID();
  const state = { userId: 'ann', threadId: 't' } as DeviceTurnState;
  turns.save(turnId, state);
  const stopping = turns.stopIn('t', 10_000);
  // A tool that was running when the stop came saves its state once it is done. That must not
  // bring the turn back to life: it is no longer live and still counts as stopped.
  turns.save(turnId, state);
  expect([turns.isLive(turnId), turns.wasStopped(turnId)]).toEqual([false, true]);
  // Lets `stopping` resolve, as the end of the turn is what it waits for.
  turns.end(turnId);
  await stopping;

  const begun = await step<DeviceTurn>('begin', { content: 'Boats?' });
  const ending = ask('POST', `/chat/threads/${begun.threadId}/stop`);
  await expect
    .poll(() => step(`${begun.turnId}/tool`, { name: 'make' }).catch(({ status }) => status))
    .toBe(404);
  // Cutting off a model may look like a failure to the device. As the person asked for the stop,
  // the reply is kept as complete, not as an error.
  await step(`${begun.turnId}/finish`, { text: 'The last one', status: 'error' });
  await ending;
  const { messages } = await ask<{ messages: object[] }>('GET', `/chat/threads/${begun.threadId}`);
  expect(messages[1]).toMatchObject({ content: 'The last one', status: 'complete' });
});

test('how a letter is written is the person’s choice, in any words, but only as an answer', async () => {
  const target = { folder: '', kind: 'doc' };
  const input = { request: 'A letter', title: 'Boats', mode: 'cowrite' };
  const make = ({ turnId }: DeviceTurn) =>
    step<{ events: object[] }>(`${turnId}/tool`, { name: 'make', input });
  // The message happens to contain both "Vyr" and "auto", but nothing has been asked yet. Neither
  // word counts as a choice, so `make` hands nothing over although its input names a mode.
  const first = await step<DeviceTurn>('begin', { content: 'Vyr, write a letter about my auto', target });
  expect((await make(first)).events).toEqual([]);
  await step(`${first.turnId}/finish`, { text: 'How?', status: 'complete' });
  const { threadId } = first;
  // Now there is a question to answer. None of the offered words is in the reply, yet it counts as
  // an answer, and the `mode` in the tool's input is taken.
  const answer = await step<DeviceTurn>('begin', { threadId, content: 'Let us do it together', target });
  expect((await make(answer)).events).toMatchObject([{ createFlow: { mode: 'cowrite' } }]);
});

const upload = async (fileName: string, text: string): Promise<string> => {
  const dataBase64 = Buffer.from(text).toString('base64');
  return (await ask<{ attachment: { id: string } }>('POST', '/chat/attachments', { fileName, dataBase64 }))
    .attachment.id;
};

test('of two messages at once one is answered, and what fails leaves nothing behind', async () => {
  const { threadId, turnId } = await step<DeviceTurn>('begin', { content: 'Boats?' });
  await step(`${turnId}/finish`, { text: 'Yes', status: 'complete' });
  // Both try to open a turn in the same thread. Either may win, hence the sorting. The loser
  // leaves no message: two from the first turn and two from the winner make four.
  const both = await Promise.allSettled(
    ['one', 'two'].map((content) => step<DeviceTurn>('begin', { threadId, content })),
  );
  expect(both.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  const { messages } = await ask<{ messages: object[] }>('GET', `/chat/threads/${threadId}`);
  expect(messages).toHaveLength(4);
  // Nobody finishes the winner's turn, yet the stop is answered and the thread is free for the
  // next message.
  expect(await ask('POST', `/chat/threads/${threadId}/stop`)).toEqual({ stopped: true });
  await step('begin', { threadId, content: 'three' });

  const attachments = [await upload('a.txt', 'a'), await upload('b.txt', 'b')];
  const pending = join(root, '.lumivex/attachments/_pending');
  // Takes away the second file but leaves its record, so sending fails with one good attachment
  // and one bad. Afterwards there is no new thread, and the first file still waits in its folder.
  rmSync(join(pending, attachments[1]!), { recursive: true });
  await expect(step('begin', { content: 'See these', attachments })).rejects.toThrow();
  expect((await ask<{ threads: object[] }>('GET', '/chat/threads')).threads).toHaveLength(1);
  expect(readdirSync(join(pending, attachments[0]!))).toContain('a.txt');
  // The failed attempt hasn't used up the attachment. This one does, and a second message can't
  // carry it.
  await step('begin', { content: 'See this', attachments: attachments.slice(0, 1) });
  await expect(step('begin', { content: 'Again', attachments: attachments.slice(0, 1) })).rejects.toThrow(
    'already sent',
  );
  // It waited in a draft for longer than it was kept.
  const old = `lu${'0'.repeat(24)}`;
  await expect(step('begin', { content: 'At last', attachments: [old] })).rejects.toThrow('Attach it again');
});

test('what is said again after a failed reply has all of its file along once more', async () => {
  const content = 'What does it say?';
  // 1,400 times 7 characters and 11 more make 9,811. That fits once into the 12,000 characters for
  // attached text, but not twice.
  const long = `${'a word '.repeat(1400)}and the end`;
  const first = await step<DeviceTurn>('begin', { content, attachments: [await upload('long.txt', long)] });
  const { threadId } = first;
  // Each round fails the open turn and says the same words again without naming the attachment.
  // The second round shows that the file also passes from one repetition to the next.
  for (let { turnId } = first, times = 0; times < 2; times++) {
    await step(`${turnId}/finish`, { text: '', status: 'error' });
    const again = await step<DeviceTurn>('begin', { threadId, content });
    expect(again.history.map((message) => message.content).join('')).toContain('and the end');
    turnId = again.turnId;
  }
});

test('an attachment is shown to the app, as nothing that could run, and to no page', async () => {
  const { threadId } = await step<DeviceTurn>('begin', {
    content: 'Look',
    attachments: [await upload('a.html', '<script>')],
  });
  const { artifacts } = await ask<{ artifacts: { path: string }[] }>('GET', `/chat/threads/${threadId}`);
  const call = { method: 'GET', path: `/media/raw/${artifacts[0]!.path}`, frame: null } as ApiCall;
  // The app gets the bytes unchanged. The `sandbox` policy keeps a browser from running the
  // script, and `nosniff` keeps it from guessing another type.
  const answer = await chats.route(call);
  expect(answer?.headers).toMatchObject({
    'Content-Security-Policy': 'sandbox',
    'X-Content-Type-Options': 'nosniff',
  });
  expect(Buffer.from(answer!.body as Uint8Array).toString()).toBe('<script>');
  // The same path asked for from a frame isn't answered, nor is another name in the attachment's
  // folder.
  expect(await chats.route({ ...call, frame: {} } as ApiCall)).toBeNull();
  expect(await chats.route({ ...call, path: call.path.replace('a.html', '.text') })).toBeNull();
});

test('what a model can’t write itself is handed over, once, and as the person wants it', async () => {
  mkdirSync(join(root, 'Trips'));
  const target = { folder: 'Trips', kind: 'doc' };
  const begun = await step<DeviceTurn>('begin', { content: 'A letter about boats', target });
  expect(begun).toMatchObject({ making: 'a document', vars: { cowriteAsk: true } });
  const make = (turn: DeviceTurn, input: object) =>
    step<{ content: string; isError?: true; events: { createFlow?: object }[] }>(`${turn.turnId}/tool`, {
      name: 'make',
      input,
    });
  const letter = { request: 'A letter about boats', title: 'Boats' };
  // The model may not decide by itself how the letter is written: `build` is held back, and the
  // tool's answer tells it to put the choice to the person.
  expect((await make(begun, { ...letter, mode: 'build' })).content).toContain('naming "Auto"');
  await step(`${begun.turnId}/finish`, { text: 'How?', replies: ['With Vyr', 'Auto'], status: 'complete' });

  const { threadId } = begun;
  // `accept` carries the person's choice. The input of `make` has no `mode` this time, so
  // `cowrite` can only come from here.
  const chosen = await step<DeviceTurn>('begin', { threadId, content: 'With Vyr', target, accept: 'cowrite' });
  const createFlow = {
    ...letter,
    outputType: 'doc',
    source: 'new',
    mode: 'cowrite',
    into: { kind: 'folder', path: '~local/Trips' },
    said: 'A letter about boats\nWith Vyr',
  };
  // `into` comes from the target's folder, while `said` joins the person's words from both turns.
  // The letter is handed over once in a turn: a second `make` is an error without events.
  expect((await make(chosen, letter)).events).toEqual([{ type: 'createFlow', createFlow }]);
  expect(await make(chosen, letter)).toMatchObject({ isError: true, events: [] });
  await step(`${chosen.turnId}/finish`, { text: 'It comes.', status: 'complete' });
  const { messages } = await ask<{ messages: object[] }>('GET', `/chat/threads/${threadId}`);
  expect(messages.at(-1)).toMatchObject({ createFlow });

  // Without the `films` option a video can't be made, and `vars` says so before the model tries.
  const film = await step<DeviceTurn>('begin', { threadId, content: 'Make a video of it' });
  expect(film).toMatchObject({ making: '', vars: { cannotMake: true, medium: 'a video' } });
  // The earlier handover is told in front of the person's next words, so the model knows that the
  // letter is already under way.
  expect(film.history.at(-1)!.content).toBe('[Handed to the builder: Boats]\nMake a video of it');
  expect((await make(film, { type: 'video', request: 'Boats' })).content).toContain('cannot make a video yet');
  // A table without content is asked for as CSV. With content it becomes a page, and the name
  // loses its `.xlsx`.
  expect((await make(film, { type: 'sheet', title: 'Boats' })).content).toContain('as CSV');
  const sheet = { type: 'sheet', filename: 'Boats.xlsx', content: 'Name,Fee\nAda,12' };
  expect((await make(film, sheet)).events).toMatchObject([{ artifact: { name: 'Boats', kind: 'page' } }]);
});

test('what was attached and read goes along to whoever makes something of it, also after a question or a failure', async () => {
  writeFileSync(join(root, 'Harbour.html'), '<h1>Harbour</h1><p>Gate 4</p>');
  const target = { folder: '', kind: 'doc' };
  const attachments = [await upload('fees.csv', 'Adults,12')];
  const asked = await step<DeviceTurn>('begin', { content: 'A guide of these', target, attachments });
  await step(`${asked.turnId}/tool`, { name: 'read_file', input: { file: 'Harbour.html' } });
  await step(`${asked.turnId}/finish`, { text: 'How?', replies: ['With Vyr', 'Auto'], status: 'complete' });
  // Sent twice: the first of these turns fails, and the second has to find the same material.
  // Neither names an attachment.
  const chosen = { threadId: asked.threadId, content: 'Auto', target, accept: 'build' };
  const failed = await step<DeviceTurn>('begin', chosen);
  await step(`${failed.turnId}/finish`, { text: '', status: 'error' });
  const { turnId } = await step<DeviceTurn>('begin', chosen);
  const input = { request: 'A guide', title: 'Guide' };
  const { events } = await step<{ events: object[] }>(`${turnId}/tool`, { name: 'make', input });
  // The attachment came with the first message and the page was read by a tool in the first turn.
  // Both are gathered again two turns later, the page as plain text, and `source` is `chat`
  // instead of `new`.
  expect(events).toMatchObject([
    { createFlow: { source: 'chat', material: 'fees.csv:\nAdults,12\n\nHarbour.html:\n# Harbour\nGate 4' } },
  ]);
});

test('what isn’t a chat’s is left to others, and a window takes no steps of a turn', async () => {
  expect(await ask('GET', '/files')).toBeNull();
  // The path has the shape of an upload to a chat, but no such upload is open. The answer is
  // `null`, not 404, which leaves the call to others.
  expect(await ask('GET', `/uploads/lup_${'a'.repeat(24)}/status`)).toBeNull();
  await expect(ask('POST', '/chat/device/begin', { content: 'x' })).rejects.toMatchObject({ status: 404 });
  await expect(step('begin', { content: ' ' })).rejects.toThrow('empty');
  const call = { method: 'GET', path: '/chat/threads', frame: {}, json: () => ({}) } as unknown as ApiCall;
  // A page in a frame is refused outright, even for reading the list of threads.
  expect(await chats.route(call)).toMatchObject({ status: 403 });
});

test('what was attached gets one copy among the chat’s files, where pages can be made of it', async () => {
  const id = await upload('fees.csv', 'a,b');
  const { threadId, turnId } = await step<DeviceTurn>('begin', { content: 'Look', attachments: [id] });
  await step(`${turnId}/finish`, { text: 'Yes', status: 'complete' });
  const { artifacts } = await ask<{ artifacts: { id: string }[] }>('GET', `/chat/threads/${threadId}`);
  const copy = () => ask('POST', `/chat/artifacts/${artifacts[0]!.id}/copy`);
  // Two requests at once must agree on one file. Without that the second could find the name taken
  // and make `fees (2).csv`.
  const copies = await Promise.all([copy(), copy()]);
  expect(copies).toEqual([{ path: '~local/Chats/Look/fees.csv' }, { path: '~local/Chats/Look/fees.csv' }]);
  expect(readFileSync(join(root, 'Chats/Look/fees.csv'), 'utf8')).toBe('a,b');
  rmSync(join(root, 'Chats/Look/fees.csv'));
  // The copy was deleted in between, so it is made again under its old path.
  expect(await copy()).toEqual(copies[0]);
  await expect(ask('POST', '/chat/artifacts/la0/copy')).rejects.toMatchObject({ status: 404 });
});

test('a document and a table of one name become pages of their own', async () => {
  const attachments = [
    await upload('fees.csv', 'a,b'),
    await upload('fees.tsv', 'c'),
    await upload('fees.txt', 'd'),
  ];
  const { threadId, turnId } = await step<DeviceTurn>('begin', { content: 'Look', attachments });
  await step(`${turnId}/finish`, { text: 'Yes', status: 'complete' });
  const { artifacts } = await ask<{ artifacts: { id: string }[] }>('GET', `/chat/threads/${threadId}`);
  const copies = [];
  // One after the other, because the order decides who gets the number. The two tables would
  // become pages of one name, so the later one is `fees (2).tsv`; the text file keeps its own.
  for (const { id } of artifacts) copies.push(await ask('POST', `/chat/artifacts/${id}/copy`));
  expect(copies).toEqual(
    ['fees.csv', 'fees (2).tsv', 'fees.txt'].map((name) => ({ path: `~local/Chats/Look/${name}` })),
  );
});

// Without a source, `slides` leads to a question about the pages and `all` to a choice of kind.
// Named pages settle both: `Ferry.html` is found and `No.html` is dropped. For a film, `into`
// counts as a source too, so it must not stay in the handover.
test.each([
  ['slides', {}, { videoFromAsk: true }],
  ['all', {}, { videoChoice: 'explainer' }],
  ['all', { pages: 'Ferry.html, No.html' }, { videoFrom: { paths: ['~local/Ferry.html'] } }],
  ['slides', { into: '~local/Ferry.html' }, { videoFrom: { paths: ['~local/Ferry.html'] } }],
] as const)('where films of kind %s are made, one of %j is handed over as %j', async (films, named, marker) => {
  writeFileSync(join(root, 'Ferry.html'), '<h1>Ferry</h1>');
  const store = new LocalStore(root, { moveToTrash: async () => {} });
  chats = new LocalChats({ store, identity, films, log() {} });
  const begun = { content: 'Make a video about the ferry', materialIds: ['link1'] };
  const { threadId, turnId, vars } = await step<DeviceTurn>('begin', begun);
  expect(vars.cannotMake).toBeUndefined();
  const input = { type: 'video', title: 'Ferry', ...named };
  const { events } = await step<{ events: object[] }>(`${turnId}/tool`, { name: 'make', input });
  const { createFlow } = events[0] as { createFlow: object };
  expect(createFlow).toMatchObject({ outputType: 'video', title: 'Ferry', ...marker });
  expect(createFlow).not.toHaveProperty('into');
  const ended = await step(`${turnId}/finish`, { text: 'Yes', status: 'complete' });
  expect(ended).toMatchObject({ events: [{ type: 'done', materialIds: ['link1'] }] });

  // The reply has the turn's id as its message id, so `turnId` serves as `messageId`.
  const choose = (kind: string) =>
    ask('POST', `/chat/threads/${threadId}/video-choice`, { messageId: turnId, kind });
  if (!('videoChoice' in marker)) {
    await expect(choose('slides')).rejects.toMatchObject({ status: 404 });
    return;
  }
  // An unknown kind is refused without using up the choice, as the next call still succeeds.
  await expect(choose('opera')).rejects.toMatchObject({ status: 400 });
  const chosen = await choose('slides');
  expect(chosen).toMatchObject({ handoff: { videoFromAsk: true }, materialIds: ['link1'] });
  // The handover that came out of the choice is also stored in the reply, so reading the thread
  // again shows the same one.
  const { messages } = await ask<{ messages: object[] }>('GET', `/chat/threads/${threadId}`);
  expect(messages[1]).toMatchObject({ createFlow: (chosen as unknown as { handoff: object }).handoff });
});
