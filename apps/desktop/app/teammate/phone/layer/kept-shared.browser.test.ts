/*
 * Checks that shared files survive the page that took them, using the browser's real storage. Each
 * call of keptShared plays a new page, while the scripted phone gives its files away only once, so
 * whatever a later page returns must come from storage.
 */
import { expect, onTestFinished, test } from 'vitest';
import { session } from '../../../core/session/session.ts';
import { forgetPerson } from '../../../shell/session/forget-person.ts';
import type { PhoneBridge } from '../native/capabilities.ts';
import { keptShared } from './kept-shared.ts';

/** A phone's program that hands over each name once, as a file. */
function phone(...names: string[]): PhoneBridge {
  // The name doubles as the content, so a file's text can be compared with its name.
  const file = (name: string) => ({ name, mime: 'text/plain', dataBase64: btoa(name) });
  return {
    has: () => true,
    call: async () => ({ items: names.splice(0).map((name) => ({ p: 'abcdef01', files: [file(name)] })) }),
  } as unknown as PhoneBridge;
}

const user = (id: string) => ({ user: { id, displayName: id, email: null }, authChecked: true });

test('what was shared to the app outlives the page, until it is sent or its person signs out', async () => {
  onTestFinished(() => session.set({ user: null, authChecked: true }));
  session.set(user('ada'));
  const shared = phone('lease.txt', 'plan.txt');
  const ended = keptShared();
  const names = (items: readonly { files: readonly File[] }[]) => items.map(({ files }) => files[0]!.name);
  expect(names(await ended.take(shared))).toEqual(['lease.txt', 'plan.txt']);

  const page = keptShared();
  const [lease, plan] = await page.take(shared);
  expect([lease!.p, await lease!.files[0]!.text(), plan!.files[0]!.name]).toEqual([
    'abcdef01',
    'lease.txt',
    'plan.txt',
  ]);
  // The same page reads storage only once, and the phone has nothing left to give.
  expect(await page.take(shared)).toEqual([]);
  await page.forget(lease!);
  // Items are stored under the id of the signed-in person: ben finds none, ada still has the one
  // she didn't forget.
  session.set(user('ben'));
  expect(await keptShared().take(shared)).toEqual([]);
  session.set(user('ada'));
  expect(names(await keptShared().take(shared))).toEqual(['plan.txt']);
  // Clearing isn't awaited here, hence the poll that follows.
  forgetPerson();
  await expect.poll(() => keptShared().take(shared)).toEqual([]);
});
