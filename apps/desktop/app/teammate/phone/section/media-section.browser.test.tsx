/*
 * Runs the photo section in a real browser page against a made-up native bridge, from the typed
 * words to the files handed to a recipient. The bridge is claimed once for the whole file, and its
 * answers read `status` and `search` at the time of each call, so a test steers the phone by
 * reassigning them, even after rendering. Each test starts again from a fully read library and
 * three hits. The last two tests leave the section aside and check the plain row of photos and the
 * hook that ends a learning lane.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { claimNativeBridge } from '../../../core/phone/bridge.ts';
import { I18nProvider } from '../../../core/words/provider.tsx';
import type { PhoneHit, PhoneMediaStatus } from '../native/photo-records.ts';
import { PhoneMediaSection } from './media-section.tsx';
import { PhonePhotosStripBefore } from './photos-strip-before.tsx';
import { photoTargets } from './send-targets.ts';
import { type LearnLane, usePhoneLearn } from './use-phone-learn.ts';

/**
 * Everything is read and ready here, so a test that spreads this changes just the one fact it is
 * about.
 */
const STATUS: PhoneMediaStatus = {
  access: 'authorized',
  total: 40,
  indexed: 40,
  reading: false,
  ready: true,
  picturesLeft: 0,
  meaning: 'ready',
};
/**
 * The date is fixed, so no result depends on the day on which the tests run.
 */
const hit = (id: string, more: Partial<PhoneHit> = {}): PhoneHit => ({
  id,
  kind: 'photo',
  takenAt: Date.UTC(2026, 7, 14, 12),
  screenshot: false,
  why: ['text'],
  score: 1,
  ...more,
});

/**
 * Both are looked up when the bridge is called and not when it is built, which is why reassigning
 * them in a test takes effect.
 */
let status: PhoneMediaStatus;
let search: (text: string) => Promise<{ hits: PhoneHit[] }>;
const open = vi.fn(async () => ({ closed: true, info: true }));
/**
 * Names the file after the id, so the order in which files were sent can be read from their names.
 */
const take = vi.fn(async ({ id }: { id: string }) => ({
  name: `${id}.jpg`,
  mime: 'image/jpeg',
  dataBase64: 'AAAA',
}));
/**
 * The place is what the keyboard test looks for to tell that the info panel is open.
 */
const about = { id: 'a', name: 'IMG_1.jpg', place: 'Comporta', width: 20, height: 10, albums: [] };

beforeAll(() => {
  // The keys serve twice, as the calls that are answered and as the capabilities that are
  // announced. 'photos.understood' isn't among them, so the section runs without it.
  const answers: Record<string, (args: never) => Promise<unknown>> = {
    'photos.status': async () => status,
    'photos.authorize': async () => (status = { ...status, access: 'limited' }),
    'photos.search': ({ text }: { text: string }) => search(text),
    'photos.ask': async () => null,
    'photos.thumb': async () => ({ dataBase64: '' }),
    'photos.export': take,
    'photos.open': open,
    'photos.info': async () => about,
    'events.wait': () => new Promise(() => {}),
  };
  const info = { protocol: 1, shell: '2.4.0', build: 'test', platform: 'ios', caps: Object.keys(answers) };
  const call = (name: string, args: unknown) => answers[name]!(args as never);
  const top = { LXNative: { info, claim: () => ({ call }) } } as unknown as Window;
  // Makes the object its own `top`, as a window is when it isn't inside a frame.
  Object.assign(top, { top });
  claimNativeBridge(top);
});
// Clearing the mocks drops their recorded calls but keeps what they answer, so `open` and `take`
// go on working in each test.
beforeEach(() => {
  status = STATUS;
  search = async () => ({ hits: [hit('a'), hit('b'), hit('c', { kind: 'video', duration: 65 })] });
  vi.clearAllMocks();
});

const section = (query: string) => (
  <I18nProvider>
    <PhoneMediaSection query={query} />
  </I18nProvider>
);

test('access is asked for where it is needed, and a search that fails says so', async () => {
  status = { ...STATUS, access: 'notDetermined' };
  // Fails on each call, but it can only matter once 'photos.authorize' has turned the access to
  // 'limited'.
  search = () => Promise.reject(new Error('busy'));
  await render(section('receipt'));
  await page.getByRole('button', { name: 'Allow photos' }).click();
  await expect.element(page.getByText(/couldn’t search its photos/)).toBeVisible();
  // A failed search must not read as one that found nothing.
  await expect.element(page.getByText(/Nothing on this/)).not.toBeInTheDocument();
});

test('refused access says where it is given', async () => {
  status = { ...STATUS, access: 'denied' };
  await render(section('receipt'));
  await expect.element(page.getByText(/may not see your photos/)).toBeVisible();
});

test('by keyboard alone: one is opened and looked into, two are picked and sent, and a failure keeps them', async () => {
  // Rejects the first send only; the second press on the button goes through.
  const send = vi.fn(async (_: File[]) => {}).mockRejectedValueOnce(new Error('gone'));
  photoTargets.set([{ id: 't', name: 'Ben Okafor', words: 'the receipt', send }]);
  await render(section('receipt'));
  const tiles = page.getByTestId('phone-photo');
  await expect.poll(() => tiles.elements().length).toBe(3);
  // 65 seconds are shown as 1:05; the third hit is the video.
  expect(tiles.elements()[2]!.textContent).toBe('1:05');

  (tiles.elements()[0] as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Comporta')).toBeVisible();
  // No position is passed, and the viewer gets the label for its info button.
  expect(open).toHaveBeenCalledWith({ id: 'a', info: 'Info' });
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('Comporta')).not.toBeInTheDocument();

  (page.getByTestId('phone-photos-select').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  // Picked as third and then first, against the order on screen, so that the names below prove
  // that files go out in the order of picking.
  for (const at of [2, 0]) {
    (tiles.elements()[at] as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
  }
  await expect.element(page.getByText('2 selected')).toBeVisible();
  const button = page.getByRole('button', { name: 'Send to Ben' });
  (button.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText(/couldn’t be sent/)).toBeVisible();
  // The failure must leave both picks in place, or the second try would have nothing to send.
  await expect.element(page.getByText('2 selected')).toBeVisible();
  await button.click();
  await expect.element(page.getByText('2 files sent')).toBeVisible();
  expect(send.mock.lastCall![0].map(({ name }) => name)).toEqual(['c.jpg', 'a.jpg']);
  // Focus falls back to the body when the focused element is removed, and a person at the keyboard
  // would lose their place.
  expect(document.activeElement).not.toBe(document.body);
});

test('a press that was meant for the menu sends nothing to who is left of those who have asked', async () => {
  const send = vi.fn(async (_: File[]) => {});
  // Both share one `send`, so a file going to either of them would be noticed.
  const [ben, chiara] = ['Ben', 'Chiara'].map((name) => ({ id: name, name, words: 'the receipt', send }));
  photoTargets.set([ben!, chiara!]);
  await render(section('receipt'));
  await page.getByTestId('phone-photos-select').click();
  await page.getByTestId('phone-photo').first().click();
  await expect.element(page.getByText('1 selected')).toBeVisible();
  const button = page.getByTestId('phone-photos-send').element() as HTMLElement;
  photoTargets.set([chiara!]);
  // Waits a single microtask, so the button is looked at right after the change, while it is still
  // held back.
  await Promise.resolve();
  expect([button.textContent, button.ariaDisabled]).toEqual(['Send to Chiara', 'true']);
  // `aria-disabled` doesn't stop the browser from delivering a click, so it is the button's own
  // handler that has to ignore this one.
  button.click();
  await expect.element(page.getByTestId('phone-photos-send')).not.toHaveAttribute('aria-disabled');
  expect(send).not.toHaveBeenCalled();
  // The same press counts once the hold is over, which shows that it was only delayed and not
  // switched off.
  button.click();
  await expect.poll(() => send).toHaveBeenCalledOnce();
});

test('a picked photo stays in sight when other words show fewer', async () => {
  // Three strong hits and 27 weak ones: the weak ones come into view only after the button for all
  // has been pressed.
  const hits = Array.from({ length: 30 }, (_, at) => hit(`p${at}`, { score: at < 3 ? 1 : 0.1 }));
  search = async () => ({ hits });
  const { rerender } = await render(section('receip'));
  const ids = () =>
    page
      .getByTestId('phone-photo')
      .elements()
      .map((tile) => tile.getAttribute('data-photo'));
  await page.getByTestId('phone-photos-all').click();
  await page.getByTestId('phone-photos-select').click();
  // The last tile is a weak hit, one that the shorter list would leave out if it weren't picked.
  (page.getByTestId('phone-photo').elements()[29] as HTMLElement).click();
  await expect.element(page.getByText('1 selected')).toBeVisible();
  await rerender(section('receipt'));
  // Fewer than 30 shows that the list did shrink; otherwise finding p29 at its end would prove
  // nothing.
  await expect.poll(() => ids().length).toBeLessThan(30);
  expect(ids().at(-1)).toBe('p29');
  await expect.element(page.getByText('1 selected')).toBeVisible();
});

test('the answer to earlier words doesn’t come over the later ones', async () => {
  // Holds back each answer until the test gives it, so that the later words can be answered first.
  const answers = new Map<string, (hits: PhoneHit[]) => void>();
  search = (text) => new Promise((resolve) => answers.set(text, (hits) => resolve({ hits })));
  const { rerender } = await render(section('receipt'));
  await expect.poll(() => answers.has('receipt')).toBe(true);
  await rerender(section('invoice'));
  await expect.poll(() => answers.has('invoice')).toBe(true);
  answers.get('invoice')!([hit('new')]);
  await expect.element(page.getByTestId('phone-photo')).toHaveAttribute('data-photo', 'new');
  answers.get('receipt')!([hit('old')]);
  // Gives a wrong update time to be drawn; checking at once would pass even if the old answer were
  // about to come through.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByTestId('phone-photo')).toHaveAttribute('data-photo', 'new');
  // One character is under `PHONE_MIN_CHARS`, so the whole section goes.
  await rerender(section('i'));
  await expect.element(page.getByTestId('phone-media')).not.toBeInTheDocument();
});

test('whoever waits until the phone has read its photos sees what it finds then', async () => {
  status = { ...STATUS, reading: true, indexed: 3 };
  // Finds nothing until the status says that all is read, so the hit can only come from a search
  // made after that.
  search = async () => ({ hits: status.indexed < status.total ? [] : [hit('late')] });
  await render(section('receipt'));
  await expect.element(page.getByText(/3 of 40/)).toBeVisible();
  // The pictures are looked at last.
  status = { ...STATUS, reading: true, picturesLeft: 9 };
  document.dispatchEvent(new Event('visibilitychange'));
  await new Promise((resolve) => setTimeout(resolve, 50));
  // No event is sent this time: the section has to find out for itself that the phone is done.
  status = STATUS;
  await expect.element(page.getByTestId('phone-photo')).toBeVisible();
});

test('until filters may be used, a row shows what the words find', async () => {
  const asked: string[] = [];
  search = async (text) => {
    asked.push(text);
    return { hits: [hit('a'), hit('b')] };
  };
  await render(
    <I18nProvider>
      <PhonePhotosStripBefore query="receipt" />
    </I18nProvider>,
  );
  await expect.poll(() => page.getByTestId('phone-photo').elements().length).toBe(2);
  // Exactly one search, with the words as typed.
  expect(asked).toEqual(['receipt']);
});

test('what is learned of a search ends each time that the field is emptied, and when it goes', async () => {
  const ends: string[] = [];
  const lane = { access() {}, end: (why: string) => ends.push(why) } as unknown as LearnLane;
  const bridge = { offered: () => true, open: async () => lane };
  const { result, rerender, unmount } = await renderHook(
    (query = '') => usePhoneLearn(bridge, 'ios', true, query, 'authorized'),
    { initialProps: '' },
  );
  // The lane is opened asynchronously; typing before it is there would leave nothing to end.
  await expect.poll(() => result.current).toBe(lane);
  // Two searches are typed and cleared. The blank and the empty text after 'c' count as one
  // clearing, so two ends are expected and not three.
  for (const query of ['d', 'do', '', 'c', ' ', '']) await rerender(query);
  expect(ends).toEqual(['cleared', 'cleared']);
  await unmount();
  // Unmounting ends the lane with a reason of its own, even though the field is already empty.
  expect(ends).toEqual(['cleared', 'cleared', 'closed']);
});
