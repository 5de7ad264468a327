// A file that comes into the open thread, over a host that paints it bit by bit.
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { ReceiveOptions, TeammateHost } from '../hosts/teammate-host.ts';
import { registerExtension } from '../thread/extensions/registry.ts';
import { TeammateThreadScreen } from '../thread/screen/teammate-thread-screen.tsx';
import { receivedAsk, receivedFile, sentAsk, sentTarget } from '../thread/scripted/records.ts';
import { scriptedHost } from '../thread/scripted/scripted-host.ts';
import { WowArrival } from './arrivals/wow-arrival.tsx';
import { WowLayer } from './arrivals/wow-layer.tsx';
import { CompanionPill, MenubarLayer } from './pill/owner-pill.tsx';
import { DesktopNotices } from './status/desktop-notices.ts';

/**
 * What ends the registered extensions. The array is new for each test, and a test may push its own
 * clean-up onto it; afterEach runs them in the order in which they were added, also when the test
 * broke off halfway.
 */
let ends: (() => void)[];
beforeEach(() => {
  ends = [
    registerExtension('arrivals', { Layer: WowLayer, Arrival: WowArrival }),
    registerExtension('companion', { Layer: MenubarLayer, slots: { railHead: CompanionPill } }),
  ];
});
afterEach(() => {
  for (const end of ends) end();
  sessionStorage.clear();
});

/**
 * The viewport and the height of the box are fixed, so that what the tests measure of positions
 * doesn't hang on the window they run in. `beside` is for what has to be mounted along with the
 * screen, such as the notices.
 */
async function show(host: TeammateHost, beside: ReactNode = null): Promise<void> {
  await page.viewport(1000, 700);
  await render(
    <div style={{ height: 680 }}>
      <TeammateThreadScreen host={host} />
      {beside}
    </div>,
  );
}

/**
 * A transfer halfway through: 20,000 of 40,000 bytes and one of two parts. It lacks its
 * `deliveryId`, which the test adds so that it is the same as that of the file received later.
 */
const TRANSFER = {
  bytesDone: 20_000,
  bytesTotal: 40_000,
  partsDone: 1,
  parts: 2,
  paused: false,
  lastPartAt: null,
  permissions: { pause: false, resume: false, cancel: false },
};

/**
 * Twenty seconds ago, reckoned when it is called. The caption counts from the asking and is
 * matched as a number of seconds, which a fixed time in the past wouldn't give.
 */
const justNow = () => new Date(Date.now() - 20_000).toISOString();

test('a picture grows in its thread, lands in its card, and is celebrated once', async () => {
  // Held open by the test, which so decides the order: header, picture, the target's new status,
  // and only then the file itself.
  const coming = Promise.withResolvers<ReceivedFile>();
  let options: ReceiveOptions = {};
  const waiting = sentAsk('photo', 'the photo of the meter', { createdAt: justNow() });
  // Twelve more asks make the thread long, so that it means something when the picture is found
  // above the lower edge of the log.
  const earlier = Array.from({ length: 12 }, (_, n) => sentAsk(`earlier-${n}`, `an earlier ask, ${n}`));
  const host = scriptedHost(
    { sent: [waiting, ...earlier] },
    {
      // Stands in for the host's own way of fetching. It keeps the callbacks that the screen hands
      // over, and the test calls them as the pieces of a file would.
      receive(_ask, _target, given = {}) {
        options = given;
        return coming.promise;
      },
    },
  );
  await show(host);
  const thread = page.getByTestId('teammate-thread');
  await expect.element(thread.getByText('the photo of the meter')).toBeVisible();
  const target = waiting.targets[0]!;
  const transfer = { ...TRANSFER, deliveryId: 'delivery-photo-target' };
  // The list is given whole, with the earlier asks in it, and only the target differs: it is
  // arriving now and has a transfer.
  host.change({ sent: [{ ...waiting, targets: [{ ...target, status: 'arriving', transfer }] }, ...earlier] });
  // The screen asks for the file some time after the change. Without this wait `options` would
  // still be empty, and the calls of `onHeader` and `onPaint` below would throw.
  await expect.poll(() => options.onPaint).toBeDefined();

  // A real picture is drawn, since the image has to load and take up room for its place to be
  // measured.
  const canvas = new OffscreenCanvas(320, 240);
  canvas.getContext('2d')!.fillRect(0, 0, 320, 240);
  const picture = URL.createObjectURL(await canvas.convertToBlob());
  const entry = { role: 'file', name: 'IMG_0412.png', type: 'image/png' };
  // The header goes first, because the picture after it refers to its entry by index: `entry: 0`
  // is the one in `entries` here.
  options.onHeader!({ kind: 'file', name: entry.name, type: entry.type, entries: [entry] });
  options.onPaint!({ entry: 0, kind: 'image', dataUrl: picture, bytes: 60, total: 100, type: entry.type });
  const room = () => document.querySelector('.tw-room[data-open] img');
  await expect.poll(() => room()?.getAttribute('src')).toBe(picture);
  // It is seen whole, however long the thread is.
  const below = () => document.querySelector('.tt-log')!.getBoundingClientRect().bottom;
  await expect.poll(() => room()!.getBoundingClientRect().bottom <= below()).toBe(true);

  // The watch begins before the change that sets the picture flying, and is awaited only after it.
  // The flight is brief: whoever began to look once the arrival is visible could miss it, hence
  // also the short interval of 20 ms.
  const flown = expect
    .poll(() => document.querySelector('.tt-flight img')?.getAttribute('src'), { interval: 20 })
    .toBe(picture);
  // The target is done while the promise of the file is still open, so the card has to stand
  // before there is a file to put in it.
  host.change({ sent: [{ ...waiting, status: 'DONE', targets: [sentTarget('photo-target')] }, ...earlier] });
  await expect.element(thread.getByTestId('teammate-arrival')).toBeVisible();
  await flown;
  const card = () => document.querySelector('[data-testid="teammate-arrival"] .tt-card');
  // The element itself is kept, not its content. The later `toBe` compares the two nodes, so a
  // card that was mounted anew would fail even if it looked the same.
  const before = card();
  coming.resolve(receivedFile('delivery-photo-target', 'IMG_0412.png'));
  await expect.element(thread.getByText(/From Ben · \d+ s after you asked/)).toBeVisible();
  expect(room()).toBeNull();
  // What is open in it stays open.
  expect(card()).toBe(before);
  // The pill hears of it by another way than the thread: the arrivals' layer sees the target among
  // the landed ones and notes it for the companion.
  await expect.element(page.getByTestId('tm-status-pill')).toHaveAccessibleName('Tiravel: It’s here, from Ben');

  // Going to another thread and back draws this one anew. The file is still in it, but the caption
  // of its landing isn't.
  await page
    .getByText(/^Chiara/)
    .first()
    .click();
  await page.getByText(/^Ben /).first().click();
  await expect.element(thread.getByText('IMG_0412.png')).toBeVisible();
  await expect.element(thread.getByText(/after you asked/)).not.toBeInTheDocument();
});

test('the pill and the tab say that somebody waits, and lead there', async () => {
  // The address is percent-encoded SVG, in which letters stay as they are. So the word "circle"
  // can be sought in it without decoding, and it is there only with the dot.
  const icon = () => document.querySelector<HTMLLinkElement>('link[data-tm-badge]')?.href ?? '';
  const host = scriptedHost();
  await show(host);
  const pill = page.getByTestId('tm-status-pill');
  await expect.element(pill).toHaveAccessibleName('Tiravel: All quiet in this tab');
  expect(icon()).not.toContain('circle');
  const ask = receivedAsk('lease', 'the signed lease');
  // The event below carries nothing but ids. The ask has to be in the script before it, so that it
  // can be found when the event is heard.
  host.script.received = [ask];
  host.tell({ type: 'ask', askId: ask.id, targetId: ask.target.id, workspaceId: ask.workspaceId });
  await expect.element(pill).toHaveAccessibleName('Tiravel: Looking…');
  await vi.waitFor(() => expect(icon()).toContain('circle'));
  // The name of whoever asks is read a moment later.
  await new Promise((go) => setTimeout(go, 700));
  // Until this status comes the pill says that it is looking; with it the words turn to who is
  // asking.
  host.tell({ type: 'update', askId: ask.id, targetId: ask.target.id, status: 'OFFERED' });
  await expect.element(pill).toHaveAccessibleName('Tiravel: Ben is asking you');
  // Another thread is opened first, so that the press on the pill has a way to lead back.
  await page
    .getByText(/^Chiara/)
    .first()
    .click();
  await pill.click();
  await expect.element(page.getByTestId('teammate-thread').getByText('the signed lease')).toBeVisible();
});

test('whoever works in another program is told who asks, and comes back to it by a press', async () => {
  const shown: { text: string; sounds: boolean; onclick?: () => void }[] = [];
  class FakeNotification {
    static permission = 'granted';
    text: string;
    sounds: boolean;
    onclick?: () => void;
    constructor(text: string, { tag, renotify = false }: { tag?: string; renotify?: boolean }) {
      this.text = text;
      // A browser replaces a notification of the same tag in silence unless `renotify` is set.
      // This one goes by that in short: the first sounds, as does one without a tag or with
      // `renotify`; a later one with a tag alone doesn't.
      this.sounds = renotify || !shown.length || !tag;
      shown.push(this);
    }
    close(): void {}
  }
  vi.stubGlobal('Notification', FakeNotification);
  const focus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  // Each call gets the same answer, with notices switched on, and `on` gives back a function that
  // ends nothing.
  window.teammateW3 = { invoke: async () => ({ notify: true, login: false }), on: () => () => {} };
  // Put among the ends and not at the foot of the test, so that the globals are given back also
  // when an expectation fails.
  ends.push(() => {
    delete window.teammateW3;
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });
  const host = scriptedHost({ sent: [sentAsk('plan', 'the floor plan of the hall')] });
  await show(host, <DesktopNotices host={host} />);
  await expect.element(page.getByTestId('tm-status-pill')).toBeVisible();
  // Adds to the asks received so far instead of replacing them, which is why the numbers in the
  // notices rise. The offer follows at once.
  const ask = (id: string, text: string): void => {
    const asked = receivedAsk(id, text);
    host.script.received = [...host.script.received, asked];
    host.tell({ type: 'ask', askId: id, targetId: asked.target.id, workspaceId: asked.workspaceId });
    host.tell({ type: 'update', askId: id, targetId: asked.target.id, status: 'OFFERED' });
  };
  ask('seen', 'the floor plan');
  // That nothing comes can't be polled for, as it holds from the start. Half a second is left in
  // which a wrong notice would show.
  await new Promise((go) => setTimeout(go, 500));
  expect(shown).toEqual([]);
  focus.mockReturnValue(false);
  ask('unseen', 'the price list');
  // There is one notice, yet it speaks of two: the ask that came while the window had the focus
  // wasn't announced, but it still waits and is counted.
  await expect.poll(() => shown.map(({ text }) => text)).toEqual(['2 asks wait for you']);
  await page
    .getByText(/^Chiara/)
    .first()
    .click();
  shown[0]!.onclick!();
  await expect.element(page.getByTestId('teammate-thread').getByText('the price list')).toBeVisible();

  await page
    .getByText(/^Chiara/)
    .first()
    .click();
  // The id is that of the ask the host was given at the start, so the press on this notice can
  // lead to it. The whole name is told, and the notice uses the first one.
  host.tell({ type: 'received', file: { askId: 'plan' }, who: 'Ben Okafor' });
  await expect.poll(() => shown.at(-1)).toMatchObject({ text: 'It’s here, from Ben', sounds: true });
  shown.at(-1)!.onclick!();
  await expect
    .element(page.getByTestId('teammate-thread').getByText('the floor plan of the hall'))
    .toBeVisible();

  ask('third', 'the menu');
  await expect.poll(() => shown.at(-1)?.text).toBe('3 asks wait for you');
  // A second rise in a row: from three to four the notice must sound again, and not just change
  // its words.
  ask('fourth', 'the guest list');
  await expect.poll(() => shown.at(-1)).toMatchObject({ text: '4 asks wait for you', sounds: true });
});
