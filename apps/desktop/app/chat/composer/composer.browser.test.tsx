// The field in which people write to Vyr, with real keys, files and fingers.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { fullAddress } from '../../core/address/full-address.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { chatApi } from '../client/chat-api.ts';
import { chat, newConversation, setTurn, threadKey } from '../store/chat-store.ts';
import { conversationTarget } from '../store/conversation-target.ts';
import { changeDraft, draftOf, drafts } from '../store/drafts.ts';
import { newTurn } from '../store/turn.ts';
import { AttachButton } from './attach-button.tsx';
import { whenUploaded } from './attachments.ts';
import { ChatDock } from './dock.tsx';
import { CHAT_IMAGE_MAX_SIDE, CHAT_IMAGE_TARGET_BYTES, shrinkPicture } from './shrink-picture.ts';
import { useSwipeReply } from './swipe-reply.ts';

/**
 * Drives the chat dock, the attach button, picture shrinking and swiping to reply in a real
 * browser. The stores are shared by the whole module, so the hooks start a new conversation with
 * no drafts before each test and drop the turn and spies after it. Uploads are answered by spies
 * on `chatApi`, and promises settled by hand let a test act while something is still pending.
 */
const onSend = vi.fn();
const onStop = vi.fn();
/**
 * Stands for the service's answer to an upload. Its id is what removal must pass on later.
 */
const attachment = { id: 'lu1', name: 'a.txt', mimeType: 'text/plain', sizeBytes: 1, kind: 'text' };

/**
 * Clicks the field after drawing the dock, so that the keys a test presses land there.
 */
async function dock() {
  await render(
    <section className="cht-talk">
      <ChatDock slug="harbour" kinds={['document', 'sheet']} onSend={onSend} onStop={onStop} />
    </section>,
  );
  const field = page.getByTestId('chat-field');
  await field.click();
  return field;
}

/**
 * `kind` picks the event class and `name` the event, so a `dragover` is made with the kind `drop`.
 * The event is cancelable, because `defaultPrevented` tells the tests whether the dock took it.
 */
function filesEvent(name: string, kind: 'drop' | 'paste', files: File[], text = ''): Event {
  const data = new DataTransfer();
  if (text) data.setData('text/plain', text);
  for (const file of files) data.items.add(file);
  const about = { bubbles: true, cancelable: true };
  return kind === 'paste'
    ? new ClipboardEvent(name, { ...about, clipboardData: data })
    : new DragEvent(name, { ...about, dataTransfer: data });
}

beforeEach(() => {
  newConversation();
  drafts.set(new Map());
  vi.clearAllMocks();
});
afterEach(() => {
  // Done before the next test starts a new conversation, while `threadKey` still names the thread
  // this test ended in.
  setTurn(threadKey(), null);
  vi.restoreAllMocks();
});

test('Enter sends what is there, Escape stops a reply, and another line is another line', async () => {
  const field = await dock();
  // Spaces alone are nothing to send, since `canSend` trims the text. They stay in the field and
  // reappear at the start of the value expected below.
  await userEvent.keyboard('  {Enter}');
  expect(onSend).not.toHaveBeenCalled();
  await userEvent.keyboard('When?{Shift>}{Enter}{/Shift}Where?{Enter}');
  expect(onSend).toHaveBeenCalledOnce();
  // `onSend` is a bare mock that takes nothing out of the draft, so the text is still there after
  // sending.
  await expect.element(field).toHaveValue('  When?\nWhere?');
  await userEvent.keyboard('{Escape}');
  expect(onStop).not.toHaveBeenCalled();
  // Escape had nothing to stop until now; a turn in the store makes the dock show its Stop button.
  setTurn(threadKey(), newTurn({ content: 'x', replyTo: null, at: '' }, []));
  await expect.element(page.getByTestId('chat-stop')).toBeVisible();
  // It ends a word that is still being composed.
  const press = { key: 'Escape', isComposing: true, bubbles: true };
  // Sent by hand, because the event has to carry `isComposing`.
  field.element().dispatchEvent(new KeyboardEvent('keydown', press));
  expect(onStop).not.toHaveBeenCalled();
  // Enter must not send while a reply is running, so the count of sends stays at 1 and only the
  // stop is added.
  await userEvent.keyboard('{Enter}{Escape}');
  expect([onSend.mock.calls.length, onStop.mock.calls.length]).toEqual([1, 1]);
});

test('whoever presses Send writes on in the field, and stops no answer', async () => {
  // Sending starts a turn at once, so Stop appears right after the press.
  onSend.mockImplementationOnce(() =>
    setTurn(threadKey(), newTurn({ content: 'x', replyTo: null, at: '' }, [])),
  );
  const field = await dock();
  await userEvent.keyboard('When?');
  await page.getByTestId('chat-send').click();
  await expect.element(page.getByTestId('chat-stop')).toBeVisible();
  // The leading space matters: on a focused button it would be a press, while in the field it is
  // just text.
  await userEvent.keyboard(' And');
  await expect.element(field).toHaveValue('When? And');
  expect(onStop).not.toHaveBeenCalled();
});

test('who opens a conversation writes in it at once; who writes somewhere else stays there', async () => {
  const screen = await render(
    <>
      <input aria-label="Find" />
      <ChatDock slug="harbour" onSend={onSend} onStop={onStop} />
    </>,
  );
  const field = screen.getByTestId('chat-field');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('Where?');
  await expect.element(field).toHaveValue('Where?');
  const find = screen.getByRole('textbox', { name: 'Find' });
  await find.click();
  chat.update((now) => ({ ...now, currentId: 'another' }));
  // The other conversation has its own draft, which is empty. The field changes even though the
  // focus stays in Find.
  await expect.element(field).toHaveValue('');
  await expect.element(find).toHaveFocus();
  // With the focus in no field, the next change of conversation may take it.
  (document.activeElement as HTMLElement).blur();
  chat.update((now) => ({ ...now, currentId: 'a-third' }));
  await expect.element(field).toHaveFocus();
});

test('what is dropped and pasted is uploaded before the message can go; what fails says why and can be tried again', async () => {
  const field = await dock();
  // Kept open by hand, so that `a.txt` stays in the state `uploading` until the test resolves it.
  const first = Promise.withResolvers<typeof attachment>();
  const upload = vi.spyOn(chatApi, 'upload').mockReturnValueOnce(first.promise);
  // Answers the second upload, that of `b.txt`. A 400 lies in the range for which `bring` shows
  // the error's own message instead of the general sentence.
  upload.mockRejectedValueOnce(new ApiError(400, 'The file is empty.'));
  // `b.exe` is refused before any upload, so this drop uses up only the first of the prepared
  // answers.
  const dragged = [new File(['a'], 'a.txt'), new File(['b'], 'b.exe')];
  const drop = filesEvent('drop', 'drop', dragged);
  field.element().dispatchEvent(filesEvent('dragover', 'drop', dragged));
  await expect.element(page.getByTestId('chat-drop')).toBeVisible();
  field.element().dispatchEvent(drop);
  expect(drop.defaultPrevented).toBe(true);
  await expect.element(page.getByTestId('chat-drop')).not.toBeInTheDocument();
  await expect.element(page.getByTestId('chat-attachment')).toHaveTextContent('a.txt');
  expect(page.getByTestId('chat-refused').element().textContent).toContain('b.exe');
  await userEvent.keyboard('Read this{Enter}');
  expect(onSend).not.toHaveBeenCalled();
  await expect
    .element(page.getByTestId('chat-refused'))
    .toHaveTextContent('A file is still on its way. Your message can go as soon as it is here.');
  // Begun while the upload is still pending, so it has to settle through its subscription to the
  // drafts and not at its first look.
  const ready = whenUploaded(threadKey());
  first.resolve(attachment);
  expect(await ready).toBe(true);
  await expect.element(page.getByTestId('chat-refused')).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  expect(onSend).toHaveBeenCalledOnce();

  field.element().dispatchEvent(filesEvent('paste', 'paste', [new File([''], 'b.txt')]));
  await expect.element(page.getByRole('alert')).toHaveTextContent('The file is empty.');
  // Has to be ready before the click, because trying again calls `upload` a third time.
  upload.mockResolvedValueOnce({ ...attachment, id: 'lu2' });
  await page.getByRole('button', { name: 'Upload b.txt again' }).click();
  // `lu1` is still in the draft after the send, because the mocked `onSend` does not take the
  // attachments out.
  await vi.waitFor(() =>
    expect(draftOf(threadKey()).attachments.map((held) => held.attachment?.id)).toEqual(['lu1', 'lu2']),
  );
  const removed = vi.spyOn(chatApi, 'removeUpload').mockResolvedValue(null);
  await page.getByRole('button', { name: 'Leave out a.txt' }).click();
  // `removeAttachment` calls the service only for an item whose upload gave it an id, here `lu1`.
  expect(removed).toHaveBeenCalledWith('lu1');
});

test('files are pasted with their names beside them, and a text with its picture is a text', async () => {
  const field = await dock();
  vi.spyOn(chatApi, 'upload').mockResolvedValue(attachment);
  const paste = (file: string, text: string) => {
    const event = filesEvent('paste', 'paste', [new File(['a'], file)], text);
    field.element().dispatchEvent(event);
    return event.defaultPrevented;
  };
  // False leaves the paste to the browser: the cells are the text that was meant, and the picture
  // beside them is ignored. In the second paste the text is merely the file's name, so the file is
  // taken.
  expect([paste('image.png', 'Item\tCost'), paste('a.txt', 'a.txt')]).toEqual([false, true]);
  await vi.waitFor(() => expect(draftOf(threadKey()).attachments.map(({ name }) => name)).toEqual(['a.txt']));
});

test('what the conversation makes is chosen, and the caret returns to the field', async () => {
  const field = await dock();
  await page.getByTestId('chat-kind').click();
  await page.getByTestId('menu-kind-sheet').click();
  // The folder is the slug that `dock` passes in, and `entry` records that the choice came from
  // the menu.
  expect(conversationTarget()).toEqual({ folderPath: 'harbour', kind: 'sheet', entry: 'menu' });
  await expect.element(field).toHaveFocus();
  await page.getByTestId('chat-target').getByRole('button').click();
  expect(conversationTarget()).toBeNull();
});

test('a message that came back says why, until something is typed', async () => {
  await dock();
  changeDraft(threadKey(), { text: 'When?', refusal: { code: 'unreachable', message: '' } });
  await expect.element(page.getByTestId('chat-refused')).toBeVisible();
  await userEvent.keyboard('!');
  await expect.element(page.getByTestId('chat-refused')).not.toBeInTheDocument();
});

test.each([
  [' harbour.example/a ', 'https://harbour.example/a'],
  ['http://harbour.example', 'http://harbour.example'],
  ['  ', null],
  ['two words.example', null],
  ['javascript:alert(1)', null],
  ['harbour', null],
])('%j typed as a link is %j', (typed, address) => {
  expect(fullAddress(typed)).toBe(address);
});

test('whoever types the next link while the first is taken goes on with it, and then in the message', async () => {
  // Holds one function for each link handed over, so the test decides when each is taken.
  const taken: (() => void)[] = [];
  const onDone = vi.fn();
  const onLink = () => new Promise<boolean>((done) => taken.push(() => done(true)));
  await render(<AttachButton onFiles={() => {}} onLink={onLink} onDone={onDone} />);
  await page.getByTestId('chat-attach').click();
  const field = page.getByRole('textbox');
  await field.click();
  // Enter submits the first address, then selecting all and typing replaces it while the answer is
  // pending.
  await userEvent.keyboard('one.example{Enter}{Control>}a{/Control}two.example');
  taken[0]!();
  // The button is enabled again only once `add` has finished, so the checks that follow are not
  // made too early.
  await expect.element(page.getByRole('button', { name: 'Add' })).toBeEnabled();
  await expect.element(field).toHaveValue('two.example');
  expect(onDone).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => taken.length).toBe(2);
  taken[1]!();
  // This time the text was left alone during the wait, so the link counts as done, once in all.
  await expect.poll(() => onDone.mock.calls.length).toBe(1);
});

test('whoever writes elsewhere by the time that a link is taken goes on there', async () => {
  const taken = Promise.withResolvers<boolean>();
  const onDone = vi.fn();
  await render(
    <>
      <AttachButton onFiles={() => {}} onLink={() => taken.promise} onDone={onDone} />
      <textarea aria-label="Elsewhere" />
    </>,
  );
  await page.getByTestId('chat-attach').click();
  await page.getByPlaceholder('Address of a page').click();
  await userEvent.keyboard('one.example{Enter}');
  // Moves the focus without a click, which would have closed the popover. Only the place of the
  // focus can then hold `onDone` back.
  document.querySelector('textarea')!.focus();
  taken.resolve(true);
  // The emptied field shows that the link was taken, which gives the next check its meaning.
  await expect.poll(() => document.querySelector('input')!.value).toBe('');
  expect(onDone).not.toHaveBeenCalled();
  expect(document.activeElement).toBe(document.querySelector('textarea'));
});

/**
 * Draws a canvas 900 pixels high. Without noise it is wholly transparent and compresses to very
 * little; with noise its right half is hard to compress.
 */
async function picture(type: string, name: string, width: number, isNoise: boolean): Promise<File> {
  const canvas = new OffscreenCanvas(width, 900);
  const context = canvas.getContext('2d')!;
  if (isNoise) {
    const pixels = context.createImageData(width, 900);
    // One 32-bit word for each pixel. On a little-endian machine the top byte is the alpha, so
    // `0xff000000` makes a pixel opaque and 0 leaves it transparent.
    const words = new Uint32Array(pixels.data.buffer);
    for (let at = 0, seed = 1; at < words.length; at++) {
      // `Math.imul` keeps the product within 32 bits and `>>> 0` makes the sum unsigned. The seed
      // starts at 1, so each run draws the same noise.
      seed = (Math.imul(seed, 1_664_525) + 1_013_904_223) >>> 0;
      // The left half lets through what lies behind.
      words[at] = at % width < width / 2 ? 0 : (seed | 0xff000000) >>> 0;
    }
    context.putImageData(pixels, 0, 0);
  }
  return new File([await canvas.convertToBlob({ type, quality: 1 })], name, { type });
}

// The last two values are the name that is sent and whether the very same file comes back. A wide
// PNG stays a PNG when that is small enough, but one full of detail becomes a JPEG, and only its
// last ending changes: `b.x.png` to `b.x.jpg`.
test.each([
  ['a small PNG', 'image/png', 'a.png', 600, false, 'a.png', true],
  ['a wide PNG', 'image/png', 'a.png', 3000, false, 'a.png', false],
  ['a wide PNG full of detail', 'image/png', 'b.x.png', 3000, true, 'b.x.jpg', false],
  ['a wide WebP', 'image/webp', 'c.webp', 3000, false, 'c.jpg', false],
])('%s is sent as its bytes say', async (_, type, name, width, isNoise, sentName, isSame) => {
  const file = await picture(type, name, width, isNoise);
  const sent = await shrinkPicture(file);
  expect([sent.name, sent === file, sent.size <= CHAT_IMAGE_TARGET_BYTES]).toEqual([sentName, isSame, true]);
  const drawn = await createImageBitmap(sent);
  // A picture is never enlarged: the one 600 wide keeps its width, while 3000 comes down to the
  // longest side allowed.
  expect(drawn.width).toBe(Math.min(width, CHAT_IMAGE_MAX_SIDE));
  // A JPEG has no transparency, so only there does it matter what the clear parts have become.
  if (sent.type !== 'image/jpeg') return;
  const canvas = new OffscreenCanvas(9, 9);
  const context = canvas.getContext('2d')!;
  context.drawImage(drawn, 0, 0);
  // The top left corner was transparent and must now be almost white. The lowest channel may fall
  // a little short of 255 through compression, but a black ground would give 0.
  expect(Math.min(...context.getImageData(0, 0, 9, 9).data)).toBeGreaterThan(240);
});

test('what is no picture inside, and a GIF, go as they are', async () => {
  for (const name of ['a.png', 'a.gif']) {
    // The last three letters of the name give the type, `image/png` or `image/gif`. The single
    // letter inside cannot be decoded as a picture.
    const file = new File(['x'], name, { type: `image/${name.slice(-3)}` });
    expect(await shrinkPicture(file)).toBe(file);
  }
});

/**
 * The hook's handlers are spread onto the paragraph, and the id that `onReply` receives is the one
 * in `data-msg-id`.
 */
function Message({ onReply }: { onReply(id: string): void }) {
  return (
    <p data-msg-id="m1" data-testid="message" {...useSwipeReply({ onReply })}>
      At nine.
    </p>
  );
}

// A reply needs a draw of at least 56 pixels: 55 is too short. A touch that first goes more down
// than across, 5 by 11, is no swipe even if it reaches 90 later, and a mouse does not reply at
// all.
test.each([
  ['touch', [[55, 0]], false],
  ['touch', [[56, 0]], true],
  ['touch', [[80, 3]], true],
  [
    'touch',
    [
      [5, 11],
      [90, 11],
    ],
    false,
  ],
  ['mouse', [[80, 0]], false],
] as const)('a %s that draws a message by %j replies: %s', async (pointerType, moves, replies) => {
  const onReply = vi.fn();
  await render(<Message onReply={onReply} />);
  const message = page.getByTestId('message').element() as HTMLElement;
  // Moves are offsets from the point 100, 100, and one pointer id ties the events into a single
  // gesture.
  const send = (name: string, x: number, y: number) =>
    message.dispatchEvent(
      new PointerEvent(name, { bubbles: true, pointerType, pointerId: 7, clientX: 100 + x, clientY: 100 + y }),
    );
  send('pointerdown', 0, 0);
  for (const [x, y] of moves) send('pointermove', x, y);
  // Cutting 11 characters removes `translateX(`, and `parseInt` stops at the unit. The message
  // follows the finger up to 72 pixels: a draw of 56 gives 56, one of 80 gives 72.
  if (replies) expect(Number.parseInt(message.style.transform.slice(11), 10)).toBe(Math.min(72, moves[0]![0]));
  // Lifted at the starting point, so the reply has to come from the moves before and not from
  // where the finger ends.
  send('pointerup', 0, 0);
  // The message must be back in its place whether or not the gesture replied.
  expect([onReply.mock.calls, message.style.transform]).toEqual([replies ? [['m1']] : [], '']);
});
