// Pages with forms travel between people's computers: each form collects where its page lies, and its answers go only with it.
import { mkdtempSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LocalDatasets } from '../../desktop/main/data/local-datasets.ts';
import { snapshotPage, uploadSnapshot } from '../../desktop/main/private-share/cloud-copy.ts';
import { type Service, startService } from '../service.ts';
import { testComputer } from './test-computer.ts';

let folder: string;
let service: Service;

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-shared-forms-'));
  const kept = join(folder, 'service');
  service = await startService({ port: 0, folder: kept, built: folder, desktopPort: 0, sendMail: () => {} });
});
afterEach(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function computer(id: string, name: string) {
  const made = await testComputer({ origin: service.origin, folder }, id, name);
  const datasets = new LocalDatasets(made.store);
  return {
    ...made,
    datasets,
    answers: async (page: string) =>
      (await datasets.forPage(page)).flatMap(({ rows }) => rows.map(({ data }) => data.a)),
    /** A page with a form that has one answer. */
    async form(page: string, answer: string): Promise<string> {
      const key = await datasets.keyForForm({ page, fields: [{ name: 'a' }] });
      const names = `data-lx-dataset-id="${key.datasetId}" data-lx-write-key-id="${key.writeKeyId}"`;
      made.write(page, `<form ${names}><button data-lx-write-target="${key.writeKey}">Send</button></form>`);
      await datasets.addAnswer(key.writeKey, { a: answer });
      return key.writeKey;
    },
  };
}

const to = (id: string, role: 'view' | 'edit' = 'edit') => [{ email: `${id}@lumivex.test`, role }];

test('a form that is shared back and forth leaves everybody their answers', async () => {
  const [ada, ben] = [await computer('ada', 'Ada'), await computer('ben', 'Ben')];
  await ben.sharing.receive();
  const key = await ada.form('Form.html', 'Ada’s');
  await ada.sharing.send('Form.html', to('ben'), {});
  await ben.sharing.receive();
  const copy = 'Private copies/From Ada/Form';
  await ben.datasets.addAnswer(key, { a: 'Ben’s' }, undefined, `${copy}/Form.html`);

  // Ben shares his copy instead of sending it back, and Ada shares hers once more.
  await ben.sharing.send(copy, to('ada'), { includeAnswers: true });
  await ada.sharing.receive();
  await ada.sharing.send('Form.html', to('ben'), { includeAnswers: true });
  await ben.sharing.receive();
  const fromBen = 'Private copies/From Ben/Form/Form.html';
  expect([await ada.answers('Form.html'), await ada.answers(fromBen)]).toEqual([['Ada’s'], ['Ben’s']]);
  expect(await ben.answers(`${copy}/Form.html`)).toEqual(['Ben’s']);
  expect(await ben.answers(`${copy} (2)/Form.html`)).toEqual(['Ada’s']);

  // The copies are as they came: the next version replaces them, and they go on collecting.
  await ada.datasets.addAnswer(key, { a: 'of the copy' }, undefined, fromBen);
  ben.write(`${copy}/Form.html`, `${ben.read(`${copy}/Form.html`)}<p>New</p>`);
  await ben.sharing.update(copy);
  await ada.sharing.receive();
  expect(ada.read(fromBen)).toContain('New');
  expect([await ada.answers('Form.html'), await ada.answers(fromBen)]).toEqual([
    ['Ada’s'],
    ['Ben’s', 'of the copy'],
  ]);
});

test('whoever fills in a form in their copy can send the answers back with it', async () => {
  const [ada, ben] = [await computer('ada', 'Ada'), await computer('ben', 'Ben')];
  await ben.sharing.receive();
  const key = await ada.form('Form.html', 'Ada’s');
  await ada.sharing.send('Form.html', to('ben'), { includeAnswers: true });
  await ben.sharing.receive();
  const copy = 'Private copies/From Ada/Form';
  await ben.datasets.addAnswer(key, { a: 'Ben’s' }, undefined, `${copy}/Form.html`);
  const sendBack = async (includeAnswers: boolean) => {
    await ben.sharing.reply(copy, { includeAnswers });
    await ada.sharing.receive();
    const { shareId, packageId } = (await ada.sharing.status('Form.html'))!.pendingReplies[0]!;
    const { newAnswers } = (await ada.sharing.reviewData(shareId, packageId))!;
    const accept = { decision: 'accept' as const, pages: {}, takeFiles: [] };
    const taken = () => ada.sharing.applyReview(shareId, packageId, accept);
    if (newAnswers > 0) {
      vi.spyOn(LocalDatasets.prototype, 'importForms').mockRejectedValueOnce(new Error('disk full'));
      await expect(taken()).rejects.toThrow('disk full');
    }
    expect(await taken()).toEqual({ ok: true });
    return newAnswers;
  };
  expect(await sendBack(false)).toBe(0);
  expect(await ada.answers('Form.html')).toEqual(['Ada’s']);
  expect(await sendBack(true)).toBe(1);
  expect(await ada.answers('Form.html')).toEqual(['Ada’s', 'Ben’s']);
});

test('a page that its owner has renamed keeps the answers that somebody has collected in their copy', async () => {
  const [ada, ben] = [await computer('ada', 'Ada'), await computer('ben', 'Ben')];
  await ben.sharing.receive();
  ben.store.belongings.add(ben.datasets.belonging);
  ada.write('Trip/index.html', '<p>Away</p>');
  const key = await ada.form('Trip/Form.html', 'Ada’s');
  await ada.sharing.send('Trip', to('ben'), {});
  const copy = (await ben.sharing.receive())[0]!.copyRel;
  await ben.datasets.addAnswer(key, { a: 'Ben’s' }, undefined, `${copy}/Form.html`);
  renameSync(join(ada.root, 'Trip/Form.html'), join(ada.root, 'Trip/Who comes.html'));
  await ada.sharing.update('Trip');
  await ben.sharing.receive();
  expect(readdirSync(join(ben.root, copy)).sort()).toEqual(['Who comes.html', 'index.html']);
  expect(await ben.answers(`${copy}/Who comes.html`)).toEqual(['Ben’s']);
  await ben.datasets.addAnswer(key, { a: 'and Eve’s' }, undefined, `${copy}/Who comes.html`);
  expect(await ben.answers(`${copy}/Who comes.html`)).toEqual(['Ben’s', 'and Eve’s']);
});

test('whoever writes another form’s key into a page gets neither that form nor its answers', async () => {
  const [ada, ben] = [await computer('ada', 'Ada'), await computer('ben', 'Ben')];
  await ben.sharing.receive();
  await ada.form('Plan.html', 'a wish');
  const secret = await ada.form('HR/Survey.html', 'a salary');
  ada.write('Plan.html', `${ada.read('Plan.html')}<p data-key="${secret}">`);
  await ada.sharing.send('Plan.html', to('ben'), { includeAnswers: true });
  await ben.sharing.receive();
  expect((await ben.datasets.entries()).map(({ page }) => page)).toEqual([
    'Private copies/From Ada/Plan/Plan.html',
  ]);
  expect(await ben.answers('Private copies/From Ada/Plan/Plan.html')).toEqual(['a wish']);
  await expect(ben.datasets.read(secret, secret)).rejects.toMatchObject({ status: 404 });
});

test('a copy that came back and is kept beside the page collects for itself', async () => {
  const [ada, ben] = [await computer('ada', 'Ada'), await computer('ben', 'Ben')];
  await ben.sharing.receive();
  const key = await ada.form('Form.html', 'Ada’s');
  await ada.sharing.send('Form.html', to('ben'), {});
  await ben.sharing.receive();
  await ben.sharing.reply('Private copies/From Ada/Form');
  await ada.sharing.receive();
  const { shareId, packageId } = (await ada.sharing.status('Form.html'))!.pendingReplies[0]!;
  await ada.sharing.applyReview(shareId, packageId, { decision: 'copy', pages: {}, takeFiles: [] });
  expect(ada.read('Private copies/From Ben/Form/Form.html')).not.toContain(key);
  expect((await ada.datasets.overview()).map(({ page }) => page)).toContain(
    'Private copies/From Ben/Form/Form.html',
  );
});

test('a quiz that is copied into a workspace collects there', async () => {
  const { store, write, datasets, credential } = await computer('ada', 'Ada');
  const { html } = await datasets.wire('<form data-lx-quiz="Boats"><input name="a"></form>', 'Quiz.html');
  write('Quiz.html', html);
  const access = { fetch, apiOrigin: service.origin, credential, usageHeaders: () => ({}) };
  const { path } = await uploadSnapshot(access, await snapshotPage(store, 'Quiz.html'), { slug: 'ada' });
  const headers = { Authorization: `Bearer ${credential}`, 'Content-Type': 'application/json' };
  const ask = async (route: string, more = {}) =>
    (await fetch(`${service.origin}/api/v1${route}`, { headers, ...more })).json();
  const { content } = await ask(`/files/${encodeURI(path)}`);
  const [key] = /lk_\w+/.exec(content)!;
  expect(content.replaceAll(key, '')).toBe(html.replaceAll(/lk_\w+/g, ''));
  await ask(`/ds/${key}`, { method: 'POST', body: JSON.stringify({ data: { score: 1 } }) });
  const pages = (await ask('/datasets/overview')) as { page: string; count: number }[];
  expect(pages.find(({ page }) => page === path)).toMatchObject({ count: 1 });
});
