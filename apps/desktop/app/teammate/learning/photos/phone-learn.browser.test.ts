/*
 * Checks how looking at photos changes their order, with a clock moved by hand and a scripted
 * phone memory. Each `open` boots a new page on the same phone, so a later one sees what an
 * earlier one has saved. The looks add up from line to line.
 */
import { afterEach, expect, test } from 'vitest';
import { session } from '../../../core/session/session.ts';
import { phoneKeptPage } from '../../../private-share/kept/kept-page.ts';
import { scriptedMemory } from '../../../standalone/scripted-phone/program/kept-memory.ts';
import type { PhoneHit } from '../../phone/native/photo-records.ts';
import { phoneLearn, photoLane } from './phone-learn.ts';

afterEach(() => session.set({ ...session.get(), user: null }));

/**
 * All hits are alike in time and score, so an order other than abc comes from what was learned.
 */
const hits = (why: string[] = ['text']): PhoneHit[] =>
  ['a', 'b', 'c'].map((id) => ({ id, kind: 'photo', takenAt: 0, why, score: 1 }));

test('a photo that was looked at comes first the next time, for its own person alone', async () => {
  const phone = scriptedMemory();
  let now = 0;
  const open = async (userId: string) => {
    const page = phoneKeptPage(phone, () => ({}));
    await page.boot(userId);
    const lane = await photoLane(page.store('photos'), () => now);
    const look = (id: string, ms: number, result: object = {}): void => {
      lane.tapped(id);
      now += ms;
      lane.viewerClosed(id, result);
    };
    const order = async (why?: string[]) =>
      (await lane.order('', hits(why), () => true)).map(({ id }) => id).join('');
    return { lane, look, order };
  };
  const { lane, look, order } = await open('ada');
  // A viewer that reports failure counts for nothing, however long it was open.
  look('c', 9000, { ok: false });
  expect(await order()).toBe('abc');
  look('c', 9000);
  look('a', 300);
  // c was looked at for 9000 ms and rises, a was closed after 300 ms, under the limit of 1500, and
  // sinks. b stays between them.
  expect(await order()).toBe('cba');
  // By time alone.
  expect(await order([])).toBe('abc');
  lane.access('denied');
  look('b', 9000);
  lane.end('closed');

  // Saving isn't awaited by the lane, so the new page is asked until the order is there.
  await expect.poll(async () => (await open('ada')).order()).toBe('cba');
  expect(await (await open('ben')).order()).toBe('abc');
});

test('nothing is learned outside of a phone’s program', () => {
  // Somebody is signed in here, so the refusal comes from the missing phone.
  session.set({ ...session.get(), user: { id: 'ada', displayName: 'Ada' } as never });
  expect(phoneLearn.offered()).toBe(false);
});
