/*
 * Works the recorder through its buttons, as a reader would, with a generated tone for a
 * microphone. Before each test the script is loaded into a page with one place for a recorder, and
 * its controls are reached through their shadow root. The streams kept in `given` show by their
 * tracks whether the microphone is still held.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';

const given: MediaStream[] = [];
let ask: ReturnType<typeof vi.spyOn>;
let loads = 0;

/**
 * A module runs once for each address, so the counter in the query makes every import run the
 * script again.
 */
const loadScript = () =>
  import(/* @vite-ignore */ `/apps/desktop/page-runtime/audio-recorder/start-recorder.ts?load=${++loads}`);

beforeEach(async () => {
  document.body.innerHTML = '<p>Say it.</p><audio data-lx-audio="record"></audio>';
  // A tone in place of a microphone.
  ask = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    const context = new AudioContext();
    const tone = context.createOscillator();
    const end = context.createMediaStreamDestination();
    tone.connect(end);
    tone.start();
    given.push(end.stream);
    return end.stream;
  });
  await loadScript();
});
afterEach(() => vi.restoreAllMocks());

const controls = () => document.querySelector(`[${OVERLAY_ATTR}="audio-recorder"]`)!.shadowRoot!;
/**
 * Finds only a visible button with exactly these words and throws if there is none, so each press
 * also checks what is on offer.
 */
const press = (words: string) =>
  [...controls().querySelectorAll('button')].find((one) => one.textContent === words && !one.hidden)!.click();
const says = (words: string) =>
  expect.poll(() => controls().querySelector('.box')!.textContent).toContain(words);

test('a reader records and hears it; the microphone is on only meanwhile', async () => {
  expect(ask).not.toHaveBeenCalled();
  press('Record');
  await says('/ 2:00');
  expect(given.at(-1)!.getTracks()[0]!.readyState).toBe('live');
  await new Promise((resolve) => setTimeout(resolve, 300));
  press('Stop');
  await says('gone when you leave');
  expect(given.at(-1)!.getTracks()[0]!.readyState).toBe('ended');
  // With `play` replaced nothing really sounds, so no end of playback can change the state before
  // the next press.
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  press('Play');
  expect(play).toHaveBeenCalledOnce();
  await says('Pause');
  press('Record again');
  await says('Stop');
  // Whoever takes the recorder out of the page ends its recording.
  const [track] = given.at(-1)!.getTracks();
  document.querySelector('audio')!.remove();
  await expect.poll(() => track!.readyState).toBe('ended');
  expect(document.body.innerHTML).toBe('<p>Say it.</p>');
});

test('a refused microphone is said, and can be asked for again', async () => {
  // Only the next request is refused; the one after it gets the tone again.
  ask.mockRejectedValueOnce(new DOMException('no', 'NotAllowedError'));
  press('Record');
  await says('isn’t allowed');
  press('Record');
  await says('Stop');
  press('Stop');
  await says('Play');
  // The earlier recording is there until there is another.
  ask.mockRejectedValueOnce(new DOMException('no', 'NotAllowedError'));
  press('Record again');
  await says('isn’t allowed');
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  press('Play');
  expect(play).toHaveBeenCalledOnce();
});

test('a script that is loaded again takes over, and ends what the earlier one records', async () => {
  press('Record');
  await says('Stop');
  await loadScript();
  // The second load has not asked for a microphone, so the last stream is still the one the first
  // load opened.
  await expect.poll(() => given.at(-1)!.getTracks()[0]!.readyState).toBe('ended');
  expect(document.querySelectorAll(`[${OVERLAY_ATTR}="audio-recorder"]`)).toHaveLength(1);
  await says('Record');
});
