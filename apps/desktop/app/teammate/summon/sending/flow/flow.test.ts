/*
 * Checks the steps that lie between a typed sentence and a file that has gone, with plain objects
 * and fake functions in place of the app. It covers whom a name means, which files and which road
 * are chosen, how files go out to several people, and how later news changes the counts. The tests
 * share no changing state; within the first one, a single map of what was delivered is kept over
 * several presses.
 */
import { expect, test } from 'vitest';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { OwnSendStatus } from '#shared/teammate/records/own-sends.ts';
import { isNetworkCut } from './network-cut.ts';
import { resolveRecipient } from './resolve-recipient.ts';
import { type Delivered, sealSend } from './seal-send.ts';
import { newProgress, onStatus, viewOf } from './send-progress.ts';
import { filesToSend, roadFor } from './send-steps.ts';

const BEN = { key: 'p:ben', name: 'Ben' };
const CHIARA = { key: 'p:chiara', name: 'Chiara' };

test('a second press sends only what somebody didn’t get, and never more than three files at a time', async () => {
  const done: Delivered = new Map();
  const sent: string[] = [];
  let isDown = true;
  let [under, most] = [0, 0];
  const send = async (ref: string, { name }: { name: string }) => {
    most = Math.max(most, ++under);
    // Keeps the call pending for a moment so that the workers overlap. Without a wait, the counter
    // would be back at 0 before the next call began, and the peak could never pass 1.
    await new Promise((resolve) => setTimeout(resolve, 1));
    under--;
    if (isDown && ref === 'b' && name === 'Chiara') throw new Error('down');
    sent.push(`${ref} ${name}`);
  };
  const press = (refs = ['a', 'b', 'c', 'd', 'e'], concurrency?: number) =>
    sealSend({ to: [BEN, CHIARA], refs, done, send, ...(concurrency !== undefined && { concurrency }) });
  expect(await press()).toEqual({ reached: ['Ben'], missed: ['Chiara'], failedFiles: 1 });
  // Five refs give min(max(1, 3), 5) = 3 workers, and Chiara’s turn starts after Ben’s has ended,
  // so the peak is 3 and not 6.
  expect(most).toBe(3);
  isDown = false;
  sent.length = 0;
  // A concurrency of 0 is raised to one worker. With none, nothing would be sent, no failure would
  // be counted, and Chiara would pass as reached.
  expect(await press(undefined, 0)).toEqual({ reached: ['Ben', 'Chiara'], missed: [], failedFiles: 0 });
  expect(sent).toEqual(['b Chiara']);
  // Without refs nothing can fail, so both count as reached.
  expect(await press([])).toMatchObject({ reached: ['Ben', 'Chiara'] });
});

test('late news of a file changes only what it can', () => {
  const ids = new Map([...'123'].map((id) => [id, `ref-${id}`]));
  const after = (...news: string[]) => {
    const progress = news.reduce(
      (now, one) => {
        // One piece of news reads “id stage reason”, and the reason may be left out.
        const [clientRequestId = '', stage, reason] = one.split(' ');
        return onStatus(now, { clientRequestId, stage, ...(reason && { reason }) } as OwnSendStatus);
      },
      newProgress('Ben', ids),
    );
    const { sent, failed, going, retry, why } = viewOf(progress);
    return { sent, failed, going, retry, ...(why && { why }) };
  };
  // Holding isn’t counted, sent makes 1, the failure comes after an end and is dropped, and
  // request 9 isn’t in the set. Three requests less one sent leaves 2 going.
  expect(after('1 holding', '1 sent', '1 failed gone', '9 sent')).toEqual({
    sent: 1,
    failed: 0,
    going: 2,
    retry: [],
  });
  expect(after('1 sent', '1 failed not-landed')).toMatchObject({ sent: 0, failed: 1, why: 'not-landed' });
  // Sent overrules an earlier failure. The count for “gone” falls from 1 to 0 and its entry is
  // deleted, so no reason is left to show.
  expect(after('1 failed gone', '1 sent')).toEqual({ sent: 1, failed: 0, going: 2, retry: [] });
  // Both reasons have failed once, and the one that was heard of first wins. Nothing may be
  // retried while the third request is still going.
  expect(after('1 failed gone', '2 failed busy')).toMatchObject({ going: 1, retry: [], why: 'gone' });
  expect(after('1 failed gone', '2 failed busy', '3 stopped')).toMatchObject({ retry: ['ref-1', 'ref-2'] });
});

test('a name that several people bear is nobody’s, until the person has decided', async () => {
  const mate = (name: string, userId = name) => ({ userId, name, avatarUrl: null, ws: 'studio' });
  const teammates = [mate('Ben Okafor', 'ben1'), mate('Zoë Ång'), mate('Benedict Lee')];
  // Finds Ben Smit whatever is asked for, so a name like “carl” relies on the second check of
  // names in resolveRecipient.
  const contacts = { status: async () => 'granted', find: async () => [{ id: '7', name: 'Ben Smit' }] };
  const remembered = () => undefined;
  const whom = async (name: string, more = {}) => {
    const match = await resolveRecipient(name, { teammates, remembered, ...more });
    return match.kind === 'one' ? Object(match.who).person?.userId : match.kind;
  };
  expect(await whom(' ben ')).toBe('ben1');
  expect(await whom('ang')).toBe('Zoë Ång');
  expect(await whom('ben', { contacts })).toBe('many');
  // The remembered id decides only among those who match now: ben1 is one of the two options, so
  // nobody has to be asked.
  expect(await whom('ben', { contacts, remembered: (name: string) => (name === 'ben' ? 'p:ben1' : '') })).toBe(
    'ben1',
  );
  // Names match by whole words, so “be” finds neither Ben nor Benedict.
  expect(await whom('be')).toBe('none');
  const unasked = { contacts: { ...contacts, status: async () => 'not-asked' } };
  expect(await whom('carl', unasked)).toBe('ask-contacts');
  expect(await whom('carl', { ...unasked, contactsDeclined: true })).toBe('none');
});

test.each([
  [{ status: 503 }, true],
  [{ code: 'UND_ERR_SOCKET' }, true],
  [new TypeError('fetch failed'), true],
  [{ code: 'HTTP_500' }, false],
  [{ code: 'NEEDS_CONFIRM', status: 409 }, false],
])('%o is a cut network: %s', (failure, isCut) => {
  // The code is looked at before the name, which is why the plain TypeError counts by its name
  // while HTTP_500 doesn’t count at all. A busy status is enough without any code.
  expect(isNetworkCut(failure)).toBe(isCut);
});

test('a sentence sends one file, unless it asks for several; those beside it wait to be ticked', () => {
  const rows = ['lease', 'draft', 'annex'].map((ref) => ({ ref, name: `${ref}.pdf` })) as FindRow[];
  const found = { all: rows, rows };
  expect(filesToSend(found, [])).toEqual({ rows, picked: ['lease'] });
  expect(filesToSend({ ...found, glance: { cardinality: 'several', likely: 2 } }, []).picked).toEqual([
    'lease',
    'draft',
  ]);
  // The chosen file moves to the front and replaces the default pick. The empty objects stand for
  // the two others, which must still be offered.
  expect(filesToSend(found, ['annex'])).toMatchObject({ rows: [{ ref: 'annex' }, {}, {}], picked: ['annex'] });
});

test('a teammate gets a file sealed where the system lacks the way that was named', () => {
  const ben = { userId: 'ben', name: 'Ben', avatarUrl: null, ws: 'studio' };
  const road = (via: Parameters<typeof roadFor>[0], ...services: Parameters<typeof roadFor>[2]) =>
    roadFor(via, { kind: 'teammate', person: ben }, services);
  // In turn: messages isn’t among the services, share stands for “more”, which isn’t there either,
  // airdrop meets an empty list, and null names no way.
  expect([road('messages', 'mail'), road('share', 'mail'), road('airdrop'), road(null, 'mail')]).toEqual(
    Array(4).fill('tiravel'),
  );
  expect([road('mail', 'mail'), road('share', 'more')]).toEqual(['mail', 'more']);
});
