// Chats keep what people attach and what Vyr makes for them: on this computer, where its own model answers, and on the service.
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { docxOf } from '../apps/desktop/app/drive/viewer/test-files.ts';
import type { ReadThread } from '../apps/desktop/main/chat/threads.ts';
import { deviceReady, keepDevice, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { makes } from './scripted-chat.ts';

/**
 * Runs from the latest step back to the first. The request for notes and a sheet leads to
 * notes.md, the message that it was made leads to the sheet "Costs", and that leads to the closing
 * words. A conversation at its last step still holds the earlier texts, so the order matters.
 */
const ANSWERS = [
  { in: 'Dear Ben', answer: 'It is for Ben.' },
  { in: 'Made "Costs"', answer: 'Both are made.' },
  { in: 'Made "notes.md"', answer: makes({ type: 'sheet', title: 'Costs', content: 'Item,Cost\nTents,720' }) },
  { in: 'Write notes and a sheet', answer: makes({ filename: 'notes.md', content: '# Pier' }) },
  { in: 'You are Vyr', answer: 'Two files.' },
];

/** In the page, which has the file. */
async function sendPieces({ uploadId, chunkSize = 0, totalChunks = 0, size = 0 }: Record<string, number>) {
  // This function is handed to page.evaluate, so it can use its arguments and what the browser
  // has, but nothing from this module. The pieces go one after another, each waiting for its
  // answer.
  for (let chunkIndex = 0; chunkIndex < totalChunks; chunkIndex++) {
    // All pieces are full but perhaps the last. With pieces of 4 MiB, for example, a file of
    // 10,485,765 bytes needs three, and the third has 10,485,765 - 8,388,608 = 2,097,157 bytes.
    const length = Math.min(chunkSize, size - chunkIndex * chunkSize);
    // The percent sign is one byte, so the number of characters is the number of bytes sent.
    const data = btoa('%'.repeat(length));
    const headers = { 'Content-Type': 'application/json' };
    const body = JSON.stringify({ chunkIndex, data });
    const answer = await fetch(`/api/v1/uploads/${uploadId}/chunk`, { method: 'POST', headers, body });
    if (!answer.ok) throw new Error(await answer.text());
  }
}

/**
 * What the shared tests need to know of a place that keeps chats, so that the same steps run
 * against the program and the service.
 */
interface Keeper {
  page: Page;
  /** Where its workspace lies on disk, and how keys begin. */
  root: string;
  /**
   * Stands for the workspace in addresses and requests, and begins the path of a folder to save
   * in.
   */
  slug: string;
  /**
   * May put another page in place of the old one, so read `page` from the keeper again afterwards.
   */
  restart(): Promise<void>;
}

let program: Program;
let service: SampleService;
let folder: string;
/**
 * Filled in beforeAll. The tests are listed before that runs, which is why describe.each gets
 * names and each test looks its keeper up.
 */
const keepers: Record<string, Keeper> = {};

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-chats-'));
  writeFileSync(join(folder, 'model.gguf'), 'GGUF');
  writeFileSync(join(folder, 'answers.json'), JSON.stringify(ANSWERS));
  const engine = '../apps/desktop/main/device-ai/engine/test-engine.ts';
  program = await startProgram('', {
    LX_DEVICE_ENGINE: fileURLToPath(new URL(engine, import.meta.url)),
    LX_DEVICE_MODEL: join(folder, 'model.gguf'),
    LX_SCRIPTED_ANSWERS: join(folder, 'answers.json'),
  });
  const open = async () => {
    const page = await program.open();
    // An init script takes effect with the next load, hence the reload before the page is used.
    await page.addInitScript(keepDevice);
    await page.reload();
    await deviceReady(page);
    return page;
  };
  const local: Keeper = {
    page: await open(),
    root: program.workspace,
    slug: '~local',
    async restart() {
      // After the restart the old page is of no use, so a new one is opened and stored in the same
      // keeper.
      await program.kill();
      await program.start();
      local.page = await open();
    },
  };
  keepers['this computer'] = local;
  // The pace resolves at once, so the answers of the service are not held up.
  service = await startSampleService({ aiPace: async () => {} });
  keepers['the service'] = {
    page: await service.open('ada', '/app/'),
    root: service.fileOf('harbour'),
    slug: 'harbour',
    // The service keeps running; its tests go through the same steps without a restart.
    restart: async () => {},
  };
});
afterAll(async () => {
  await program?.end();
  await service?.end();
  rmSync(folder, { recursive: true, force: true });
});

describe.each(['this computer', 'the service'])('on %s', (name) => {
  // Asks from inside the page, so the request has the origin and the cookies of whoever is signed
  // in there. The body crosses over as text and, when there is none, neither it nor its header is
  // sent.
  const ask = <T = Record<string, unknown>>(method: string, path: string, body?: object): Promise<T> =>
    keepers[name]!.page.evaluate(
      async ([verb, address, sent]) => {
        const headers = { 'Content-Type': 'application/json' };
        const options = { method: verb, ...(sent && { headers, body: sent }) };
        const answer = await fetch(`/api/v1${address}`, options);
        // Thrown in the page, this rejects the evaluate as well, so a refused request fails the
        // test with its status and reason.
        if (!answer.ok) throw new Error(`${answer.status} ${await answer.text()}`);
        return answer.json();
      },
      [method, path, body && JSON.stringify(body)] as const,
    );

  /** Gives the events of the whole reply. */
  const send = async (body: object): Promise<{ type: string; thread?: { id: string } }[]> => {
    const { page, slug } = keepers[name]!;
    const text = await page.evaluate(
      async ([isLocal, sent]) => {
        // On the service the reply is an ordinary response, and text() waits until its stream has
        // ended.
        if (!isLocal) {
          const headers = { 'Content-Type': 'application/json' };
          return (await fetch('/api/v1/chat/send', { method: 'POST', headers, body: sent })).text();
        }
        let heard = '';
        const options = { stream: true, requestId: crypto.randomUUID() };
        // On this computer the reply comes in chunks through a callback, and null marks its end.
        // The promise resolves at that mark; what request itself returns is not used.
        await new Promise<void>((done) => {
          void window.device.request('/chat/send', JSON.parse(sent), options, (chunk) => {
            if (chunk === null) done();
            else heard += chunk;
          });
        });
        return heard;
      },
      [slug === '~local', JSON.stringify({ workspaceId: slug, ...body })] as const,
    );
    // Events are parted by an empty line, and each begins with "data: ". So 'data:
    // {"type":"start"}' with its two line breaks splits into the event and an empty rest, which
    // the filter drops before the JSON is parsed.
    return text
      .split('\n\n')
      .filter(Boolean)
      .map((event) => JSON.parse(event.slice('data: '.length)));
  };

  test('a text and a large PDF stay with their message, until the chat is deleted', async () => {
    const { root, slug, restart } = keepers[name]!;
    const note = {
      workspaceId: slug,
      fileName: 'Pier.txt',
      dataBase64: btoa('The pier is ours from Friday noon.'),
    };
    const small = await ask<{ attachment: { id: string } }>('POST', '/chat/attachments', note);
    // 10 MiB and five bytes, 10,485,765 in all, so that the size is not a round one and the end of
    // the file has to be counted exactly.
    const size = 10 * 2 ** 20 + 5;
    const large = { workspaceId: slug, fileName: 'Plan.pdf', totalSize: size, contentType: 'application/pdf' };
    const begun = await ask<Record<string, number>>('POST', '/chat/attachments/upload-init', large);
    // The answer to upload-init brings the id, the size of a piece and their number. The size of
    // the file is added, as the last piece is worked out from it.
    await keepers[name]!.page.evaluate(sendPieces, { ...begun, size });
    const { uploadId } = begun;
    // The sent bytes are nothing but percent signs, so the text of the PDF has to come with the
    // request.
    const done = { workspaceId: slug, uploadId, extractedText: 'Power comes from the crane shed.' };
    const pdf = await ask<{ attachment: { id: string } }>('POST', '/chat/attachments/upload-complete', done);
    const attachments = [small.attachment.id, pdf.attachment.id];
    const events = await send({ content: 'What is in these?', attachments });
    expect(events[0]!.type).toBe('start');
    // The first event names the thread, which is how the test learns the id of the chat it has
    // begun.
    const { id } = events[0]!.thread!;

    // On this computer everything checked below must have outlasted the running program.
    await restart();
    const thread = await ask<ReadThread>('GET', `/chat/threads/${id}`);
    expect(thread.messages).toMatchObject([{ role: 'user' }, { role: 'assistant', status: 'complete' }]);
    // The text has 34 characters of one byte each. The order is that in which the attachments were
    // sent.
    expect(thread.artifacts.map((one) => [one.name, one.sizeBytes])).toEqual([
      ['Pier.txt', 34],
      ['Plan.pdf', size],
    ]);
    const shown = await keepers[name]!.page.evaluate(
      async (path) => (await fetch(`/api/v1/media/raw/${path}`)).text(),
      thread.artifacts[0]!.path,
    );
    expect(shown).toContain('Friday noon');
    // Each chat has a folder of its own, named by its id, with one file for each of the two
    // attachments. Deleting the chat must take the folder along.
    const kept = join(root, '.lumivex/attachments', id);
    expect(readdirSync(kept)).toHaveLength(2);
    await ask('DELETE', `/chat/threads/${id}`);
    expect(existsSync(kept)).toBe(false);
  });

  test('notes and a sheet are made, and saved beside files of the same name', async () => {
    const { root, slug } = keepers[name]!;
    const events = await send({ content: 'Write notes and a sheet' });
    const { id } = events[0]!.thread!;
    const { artifacts } = await ask<ReadThread>('GET', `/chat/threads/${id}`);
    // Making something does not put it among the files: both are unsaved until the requests below.
    expect(artifacts.map(({ kind, saved }) => [kind, saved])).toEqual([
      ['file', false],
      ['page', false],
    ]);
    const [notes, sheet] = artifacts;
    mkdirSync(join(root, 'Trips'), { recursive: true });
    // A file of the same name is there first, so saving the notes has to find another name.
    writeFileSync(join(root, 'Trips', notes!.name), 'mine');
    // Saves one after another, so the two never compete for a name.
    for (const { id: made } of artifacts)
      await ask('POST', `/chat/artifacts/${made}/save`, { destPath: `${slug}/Trips` });
    // For notes.md this gives "notes (2).md". The sheet meets no namesake and just gets ".html"
    // added.
    const second = notes!.name.replace('.md', ' (2).md');
    expect(readdirSync(join(root, 'Trips')).sort()).toEqual(
      [second, notes!.name, `${sheet!.name}.html`].sort(),
    );
    expect(readFileSync(join(root, 'Trips', notes!.name), 'utf8')).toBe('mine');
  });
});

test.each([
  ['this computer', 'It is for Ben.'],
  ['the service', 'letter.docx'],
])(
  'on %s, a letter is dropped and asked about; while nobody can be reached, it comes back with the words',
  async (name, answer) => {
    const { page, slug } = keepers[name]!;
    await page.goto(new URL(`/app/${slug}/?view=chat`, page.url()).href);
    const field = page.getByTestId('chat-field');
    await field.click();
    // Arguments for the page are serialized, so the bytes travel as base64 and are turned back
    // there.
    const bytes = Buffer.from(docxOf('<w:p><w:r><w:t>Dear Ben</w:t></w:r></w:p>')).toString('base64');
    // A DataTransfer exists only in the browser. The handle keeps it there, and the drop below
    // passes it on.
    const dataTransfer = await page.evaluateHandle((data) => {
      const transfer = new DataTransfer();
      transfer.items.add(new File([Uint8Array.fromBase64(data)], 'letter.docx'));
      return transfer;
    }, bytes);
    await field.dispatchEvent('drop', { dataTransfer });
    const attached = page.getByTestId('chat-attachment');
    // Waits until the letter is ready, so that the question is not sent ahead of it. The local
    // answer hangs on "Dear Ben", words that stand in the letter and not in the question.
    await page.locator('[data-testid="chat-attachment"][data-state="ready"]').waitFor();
    await field.fill('Who is it for?');
    // Just for the service, whose message is a request that the route can break off.
    if (slug !== '~local') {
      await page.route('**/chat/send', (route) => route.abort());
      await field.press('Enter');
      await page.getByTestId('chat-refused').waitFor();
      // Neither the words nor the letter may be lost by the failure. With the route gone, Enter
      // sends both again without anything being retyped.
      expect([await field.inputValue(), await attached.count()]).toEqual(['Who is it for?', 1]);
      await page.unroute('**/chat/send');
    }
    await field.press('Enter');
    await page.locator('[data-role="assistant"]').getByText(answer).first().waitFor();
    // After a message that went through, the field and its attachments are empty.
    expect([await field.inputValue(), await attached.count()]).toEqual(['', 0]);
  },
);

test('on the service, totals are counted and a presentation is handed over', async () => {
  const { page } = keepers['the service']!;
  // Gives the raw text of the reply, unparsed, since the checks look for fragments in it.
  const say = (content: string, more = {}): Promise<string> =>
    page.evaluate(
      async (body) => {
        const headers = { 'Content-Type': 'application/json' };
        return (await fetch('/api/v1/chat/send', { method: 'POST', headers, body })).text();
      },
      JSON.stringify({ workspaceId: 'ada', content, ...more }),
    );
  expect(await say('The total amount by category of the bookstall sales?')).toContain('Poetry | ');
  const target = { folder: 'Book evening', kind: 'presentation' };
  expect(await say('Slides about the bookstall', { target })).toContain('Write it with Vyr');
  // The same target is sent again, now with the consent to build, and the reply changes from an
  // offer to the start of the flow.
  const made = await say('Auto', { target, accept: 'build' });
  expect(made).toContain('"type":"createFlow"');
  // The path is the workspace followed by the folder of the target: "ada" and "Book evening".
  expect(made).toContain('"into":{"kind":"folder","path":"ada/Book evening"}');
});

test('the service has chats to look at, with what was attached and made, and one that failed', async () => {
  const { page } = keepers['the service']!;
  const threads = await page.evaluate(async () => {
    // Defined inside, because the function runs in the page and cannot reach helpers out here.
    const get = async (path: string) => (await fetch(`/api/v1/chat/threads${path}`)).json();
    const { threads: listed } = (await get('?workspaceId=harbour')) as { threads: { id: string }[] };
    return Promise.all(listed.map(({ id }) => get(`/${id}`))) as Promise<ReadThread[]>;
  });
  const kinds = threads.flatMap(({ artifacts }) => artifacts.map(({ kind }) => kind));
  // At least one of each kind has to be there; others, and repeats, are allowed.
  expect(kinds).toEqual(expect.arrayContaining(['upload', 'file', 'page']));
  // It must be the last message of a chat that carries the error, so the chat ended with it.
  expect(threads.some(({ messages }) => messages.at(-1)!.errorCode === 'device')).toBe(true);
});

test('the service builds a deck inside a conversation; it opens, leads back there, and moves into Files', async () => {
  const { page } = keepers['the service']!;
  await page.goto(new URL('/app/harbour/?view=chat', page.url()).href);
  // A new chat, so that the card found below belongs to this request and not to an earlier one.
  await page.getByTestId('chat-new').click();
  await page.getByTestId('chat-field').fill('Make a presentation about the pier');
  await page.keyboard.press('Enter');
  await page.getByTestId('chat-card').getByText('In this chat').click();
  await page.locator('iframe[src*="mode=preview"]').waitFor();
  await page.getByRole('button', { name: 'Back to the chat' }).click();
  // Until this is pressed the card says "In this chat". Afterwards it says "In Files", and the
  // deck lies in the folder of the workspace.
  await page.getByTestId('chat-save-card').click();
  await page.getByRole('button', { name: 'Save here' }).click();
  await page.getByTestId('chat-card').getByText('In Files').waitFor();
  expect(existsSync(service.fileOf('harbour/Pier/index.html'))).toBe(true);
});
