// What somebody has written to support is never lost: not when it is refused, not when a file is late, not by a reload.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { MAX_SCREENSHOTS, type NewTicket, type SupportTicket } from '#shared/service/support.ts';
import { idbStore } from '../../core/asks/idb-store.ts';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { TICKET_FILES_DATABASE, TICKET_WORDS_KEY } from '../../core/session/kept-of-person.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { addReplyFiles, addScreenshots } from './add-files.ts';
import { buildDiagnostics } from './diagnostics.ts';
import { NewTicketForm } from './new-ticket-form.tsx';
import { changeDraft, draftNow, goOnInReply } from './ticket-drafts.ts';
import { MessageFiles } from './ticket-files.tsx';

const MB = 1024 * 1024;
/**
 * Gives back the key itself, so the tests below compare keys and don't depend on the wording of a
 * language.
 */
const t: Translate = (key) => key;
const told = () => currentNotices().toasts.map(({ message }) => message);
/**
 * A real PNG, encoded by the browser from an empty canvas, for the tests in which the content of a
 * file is read and not only its type and size.
 */
const picture = (name = 'a.png') =>
  new Promise<File>((resolve) => {
    const canvas = document.createElement('canvas');
    canvas.toBlob((blob) => resolve(new File([blob!], name, { type: 'image/png' })));
  });

/**
 * Drafts are kept in the browser's storage, which outlasts a single test. The counter gives each
 * test a key of its own, so none begins with the words or files of the one before.
 */
let draft: string;
let drafts = 0;
beforeEach(() => {
  draft = `ada:T-${drafts++}`;
  // Notices are shared by the whole module; a toast left over would show up in the next test's
  // told().
  for (const { id } of currentNotices().toasts) dismissToast(id);
});
afterEach(cleanup);

// The form is sent twice. The first attempt is refused and must leave the draft untouched; the
// second is held open while more is typed, and only the words added meanwhile may move on to the
// reply of the new ticket.
test('a refused ticket stays as it is; what was written while it was sent waits in its reply', async () => {
  const sent: NewTicket[] = [];
  // The first answer is refused from the start, the second stays pending until the test resolves
  // it, which leaves time to type during the sending.
  const answers = [Promise.reject(new Error('No room')), Promise.withResolvers<void>()] as const;
  // This promise is rejected long before the form awaits it. Without a handler the browser would
  // report an unhandled rejection and the run would fail.
  answers[0].catch(() => {});
  const onFile = vi.fn(async (ticket: NewTicket) => {
    sent.push(ticket);
    // The ticket has been pushed already, so a length of 1 means the first attempt.
    await (sent.length === 1 ? answers[0] : answers[1].promise);
    return 'T-9';
  });
  changeDraft(draft, () => ({ files: ['data:image/png;base64,AA=='], category: 'files' }));
  await render(
    <I18nProvider>
      <NewTicketForm draft={draft} onFile={onFile} onFiled={(ticket) => goOnInReply(draft, ticket)} />
    </I18nProvider>,
  );
  const send = page.getByRole('button', { name: 'Send' });
  // A file and a category alone are not enough to send.
  await expect.element(send).toBeDisabled();
  await page.getByLabelText('In a few words').fill(' Lost ');
  await page.getByLabelText('What has happened, and what did you expect?').fill('Where is it?');
  // Taken with the spaces around "Lost" still in place: a refusal must bring back what was typed,
  // not the trimmed form that was sent.
  const before = draftNow(draft);
  await send.click();
  await expect.poll(told).toEqual(['Failed to file ticket: No room']);
  expect(draftNow(draft)).toEqual(before);

  await send.click();
  await expect.poll(() => sent.length).toBe(2);
  expect(sent[1]).toMatchObject({ subject: 'Lost', category: 'files', screenshots: before.files });
  // The text begins with what was sent, "Where is it?". Once that is taken off, "And this" is
  // left, and that is what the reply must hold.
  await page.getByLabelText('What has happened, and what did you expect?').fill('Where is it? And this');
  answers[1].resolve();
  await expect.poll(() => draftNow('T-9').text).toBe('And this');
  expect(draftNow(draft)).toMatchObject({ subject: '', text: '', files: [] });
  // The category outlives the filing, unlike the subject, the text and the files.
  expect(draftNow(draft).category).toBe('files');
});

test('a draft is there again after a reload, with its files', async () => {
  changeDraft(draft, () => ({ text: 'Half a sen', files: ['data:a', 'data:b'] }));
  // Files reach the database some time after the change. The second module may only be loaded once
  // they are there, or it would find none.
  await expect.poll(() => idbStore(TICKET_FILES_DATABASE).get(draft)).toEqual(['data:a', 'data:b']);
  // @ts-expect-error Another module, as after a reload.
  const later: typeof import('./ticket-drafts.ts') = await import('./ticket-drafts.ts?reloaded');
  // A change that alters nothing is the first touch of the draft in the fresh module. It must not
  // overwrite what was kept, and the files are polled for because reading the database takes time.
  later.changeDraft(draft, () => ({}));
  await expect
    .poll(() => later.draftNow(draft))
    .toMatchObject({ text: 'Half a sen', files: ['data:a', 'data:b'] });
});

test('what is written in another tab stands here, too', () => {
  changeDraft(draft, () => ({ category: 'files' }));
  const key = TICKET_WORDS_KEY + draft;
  localStorage.setItem(key, JSON.stringify({ category: 'files', text: 'From there' }));
  // A browser tells only the other tabs about a change to localStorage, not the one that made it,
  // so the event is sent by hand.
  window.dispatchEvent(new StorageEvent('storage', { key }));
  // The updater must be given the other tab's text. If this tab still worked from its own copy,
  // the words "From there" would be lost here.
  changeDraft(draft, ({ text }) => ({ text: `${text}, and here` }));
  expect(localStorage.getItem(key)).toContain('From there, and here');
});

test('of more pictures than there is room for, the first are added', async () => {
  await addScreenshots(draft, [new File(['x'], 'a.txt', { type: 'text/plain' })], t);
  expect(told()).toEqual(['support.screenshotNotImage']);
  // Leaves room for exactly one more. Of the three pictures that follow, one is taken and the
  // notice tells about the rest.
  changeDraft(draft, () => ({ files: Array(MAX_SCREENSHOTS - 1).fill('data:x') }));
  await addScreenshots(draft, [await picture(), await picture(), await picture()], t);
  expect(draftNow(draft).files).toHaveLength(MAX_SCREENSHOTS);
  expect(told()).toContain('support.screenshotMax');
});

// The limits are tried at their edges: a picture of exactly 3 MB passes and one byte more is
// refused, as is a PDF one byte over 15 MB. A film of 4 MB passes, so the limit for pictures
// doesn't hold for films. A GIF is refused for its type, however small.
test.each([
  ['image/png', 3 * MB, null],
  ['image/png', 3 * MB + 1, 'support.attachTooBig'],
  ['image/gif', 1, 'support.attachBadType'],
  ['video/quicktime', 4 * MB, null],
  ['application/pdf', 15 * MB + 1, 'support.attachTooBig'],
])('a reply with a file of %s and %d bytes', async (type, size, refused) => {
  await addReplyFiles(draft, [new File([new Uint8Array(size)], 'a', { type })], t);
  // A refused file adds nothing and gives one notice; an accepted one is added without a word.
  expect([draftNow(draft).files.length, told()]).toEqual(refused ? [0, [refused]] : [1, []]);
});

test('a file that can’t be read any more keeps no other one from a reply, and is told', async () => {
  // It has the type and size of a picture that is allowed but no content behind them, so it fails
  // only when it is read. The pictures before and after it must both still arrive.
  const gone = { type: 'image/png', size: 1 } as File;
  await addReplyFiles(draft, [await picture(), gone, await picture()], t);
  expect([draftNow(draft).files.length, told()]).toEqual([2, ['chat.art.unreadable']]);
});

test('what was filed with a ticket stands on its first message, before that one’s own files', async () => {
  const file = {
    body: '',
    from: 'person',
    createdAt: '',
    attachmentCount: 1,
    attachments: [{ kind: 'file' }],
  } as const;
  // The same objects go into the ticket and into the components, since MessageFiles knows the
  // first message by identity.
  const messages = ['0', '1'].map((id) => ({ id, ...file, attachments: [...file.attachments] }));
  const ticket = { publicId: 'T 1', screenshotCount: 2, messages } as unknown as SupportTicket;
  const { container } = await render(
    <I18nProvider>
      {messages.map((message) => (
        <MessageFiles key={message.id} ticket={ticket} message={message} onOpen={() => {}} />
      ))}
    </I18nProvider>,
  );
  const [first, second] = container.querySelectorAll('.hc-files');
  // The first message counts two screenshots and its own PDF, the second just its PDF. Pictures
  // have an empty alt and add no text, so only the link's words follow the count.
  expect([first!.textContent, second!.textContent]).toEqual(['3 attachedOpen PDF', '1 attachedOpen PDF']);
  // Pictures carry their address in src and links in href; querySelectorAll keeps the order of the
  // page, so this checks the order as well.
  const shown = [...first!.querySelectorAll('img, a')].map(
    (one) => one.getAttribute('src') ?? one.getAttribute('href'),
  );
  const place = '/api/v1/support/tickets/T%201';
  expect(shown).toEqual([`${place}/screenshot/0`, `${place}/screenshot/1`, `${place}/message/0/attachment/0`]);
});

test('the facts sent along hold the newest of the console, and no version that isn’t known', () => {
  const facts = buildDiagnostics();
  expect(facts.viewport).toBe(`${innerWidth}x${innerHeight}`);
  // The key must be absent altogether; an appVersion that is there but undefined would fail here.
  expect(facts).not.toHaveProperty('appVersion');
  expect(facts.consoleTail?.length ?? 0).toBeLessThanOrEqual(2000);
});
