// Recordings with the browser's own decoder, and an engine that says what a test wants.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setDeviceRoutes } from '../../core/ai/ai-routing.ts';
import type { PrivateMakeRequest } from '../making/extension.ts';
import { lacksPack, offerSpeechModel } from '../private-setup/offers.ts';
import { makeAudio } from './make-audio.ts';
import { narrateOnDevice } from './narrate.ts';
import { pieces } from './samples.ts';
import { chatFileFor, transcribeFileOnDevice } from './transcribe.ts';

// With spy the real functions still run, and a test can replace single answers of theirs.
vi.mock('../private-setup/offers.ts', { spy: true });

/**
 * Samples per second, for the positions in the cutting test and for the header that wav writes.
 */
const RATE = 16_000;
/**
 * Each request in the order it was sent, with the path as it reads after /api/v1.
 */
let asked: { path: string; body: Record<string, unknown> }[];
/**
 * By path. A test may replace or add an entry; a request to a path without one throws in the stub.
 */
let answers: Record<string, (body: Record<string, unknown>) => Response>;

beforeEach(() => {
  asked = [];
  const device = { maxTokens: 1, temperature: 0 };
  const calls = { 'audio.script': { device }, 'audio.record': { device }, 'audio.transcribe': { device } };
  // Gives all three calls a route to the device. Tests about a missing model empty the manifest
  // again.
  setDeviceRoutes({ manifest: { calls }, deviceModelReady: true });
  // The five letters of 'sound' are the five bytes that the result states.
  const result = { done: true, m4a: btoa('sound'), sec: 2, bytes: 5 };
  answers = {
    '/ai/audio/script': () => Response.json({ title: 'Tides', lang: 'en', script: 'Ada: Up.\nBen: Down.' }),
    '/ai/audio/record': () =>
      new Response(`data: {"phase":"voicing","turn":1,"turns":2}\n\ndata: ${JSON.stringify(result)}\n\n`),
    '/media/upload': ({ key }) => Response.json({ key }),
  };
  // Reads each body as JSON, the upload's too, so that tests can look at the fields that were
  // sent.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    const path = String(address).replace(/.*\/api\/v1/, '');
    const sent = JSON.parse(String(body));
    asked.push({ path, body: sent });
    return answers[path]!(sent);
  });
});
// The routes are held outside the tests, and would otherwise reach the next one.
afterEach(() => {
  vi.unstubAllGlobals();
  setDeviceRoutes({ manifest: { calls: {} }, deviceModelReady: false });
});

test('a long recording is cut where it is quiet', () => {
  const samples = new Float32Array(10 * RATE).fill(0.5);
  // Silence from 5.8 to 5.9 seconds in an otherwise even signal. With at most 7 seconds to a
  // piece, the cut is expected in its middle, at 5.85, which is sample 93,600.
  samples.fill(0, 5.8 * RATE, 5.9 * RATE);
  expect(pieces(samples, 7 * RATE)).toEqual([
    [0, 5.85 * RATE],
    [5.85 * RATE, 10 * RATE],
  ]);
  // Without a limit of its own, ten seconds are short enough to stay whole.
  expect(pieces(samples)).toEqual([[0, samples.length]]);
});

test('its words are put together in the language that was heard', async () => {
  // One answer for each piece of the 70 seconds. The null stands for a piece in which nothing is
  // heard: it is left out, and the rest goes on.
  const heard = ['今日は', null, '晴れ'];
  answers['/ai/audio/transcribe'] = () => {
    const text = heard.shift();
    return Response.json(text ? { text, lang: 'ja' } : { error: 'no_audio' });
  };
  // The Japanese pieces are joined without a space between them.
  expect(await transcribeFileOnDevice(wav(70))).toEqual({ text: '今日は晴れ', lang: 'ja', sec: 70 });
  // The first piece is sent without a language. The 'ja' heard there goes along with the later
  // ones, even past the silent piece.
  expect(asked.map(({ body }) => body.lang)).toEqual([undefined, 'ja', 'ja']);
  expect(await transcribeFileOnDevice(wav(0.3))).toEqual({ error: 'no_audio' });
  expect(await transcribeFileOnDevice(new Uint8Array(9))).toEqual({ error: 'no_audio' });
});

test('what is attached to a chat is a recording’s words, and every other file itself', async () => {
  answers['/ai/audio/transcribe'] = () => Response.json({ error: 'no_audio' });
  const words = await chatFileFor('Call.WAV', wav(1), 'audio/wav');
  // A recording without speech still gives a file, with '…' as its text, and the ending is
  // recognised in capitals.
  expect([words?.name, await words?.text()]).toEqual(['Call (transcript).txt', '…']);
  expect((await chatFileFor('a.csv', new Uint8Array(3), ''))?.type).toBe('application/octet-stream');
  // Unlike silence, a failing service gives no file at all.
  answers['/ai/audio/transcribe'] = () => new Response('', { status: 500 });
  expect(await chatFileFor('Call.wav', wav(1), 'audio/wav')).toBe(null);
});

test('a recording for the chat is heard by the model that is offered for it', async () => {
  setDeviceRoutes({ manifest: { calls: {} }, deviceModelReady: true });
  answers['/ai/audio/transcribe'] = () => Response.json({ text: 'Up.', lang: 'en' });
  // Two single answers, for the two attempts below: the first offer is declined and gives null,
  // the second is accepted and gives the words.
  vi.mocked(lacksPack).mockReturnValueOnce(true).mockReturnValueOnce(true);
  const offer = vi.mocked(offerSpeechModel).mockResolvedValueOnce(false);
  expect(await chatFileFor('Call.wav', wav(1), 'audio/wav')).toBe(null);
  offer.mockResolvedValueOnce(true);
  expect(await (await chatFileFor('Call.wav', wav(1), 'audio/wav'))?.text()).toBe('Up.');
});

test('a narration stands in the page with its words', async () => {
  const phases: string[] = [];
  // The folder changes while the narration is made, as when a page gets its title. The upload's
  // key must begin with the new one, so pageDir has to be asked late, not at the start.
  let folder = 'ws/Untitled';
  const request = { request: 'About tides', title: 'Sea', heading: '', lang: 'en', pageDir: () => folder };
  const made = await narrateOnDevice(request, (phase) => {
    phases.push(phase);
    folder = 'ws/Sea';
  });
  expect(phases).toEqual(['writing_narration', 'recording_voice']);
  // The file is named after the script's title, Tides, not the page's, and its address is relative
  // to the page.
  expect(made).toMatchObject({
    html: expect.stringMatching(/src="media\/tides-\w{6}\.m4a".*<p>Ada: Up\.<\/p>/),
  });
  expect(asked.at(-1)!.body.key).toMatch(/^ws\/Sea\/media\/tides-/);
});

test('a given script is recorded as it is; without any words nothing is made', async () => {
  const asks: PrivateMakeRequest = {
    outputType: 'audio',
    request: 'Ada: Hi.\nBen: Ho.',
    title: 'Talk',
    source: 'given',
  };
  const deps = { wsSlug: 'ws', locale: 'en', t: (key: string) => key } as never;
  const steps: object[] = [];
  expect(await makeAudio(asks, deps, (step) => steps.push(step))).toMatchObject({
    title: 'Talk',
    folderPath: 'ws',
  });
  // No call to the script's path: a given text goes straight to the recording.
  expect(asked.map(({ path }) => path)).toEqual(['/ai/audio/record', '/media/upload']);
  // Comes from the stream's first event, turn 1 of 2.
  expect(steps).toContainEqual({ step: 'recording', done: 1, total: 2 });
  answers['/ai/audio/script'] = () => Response.json({ script: '' });
  // Without a source the script is asked for, and an empty one ends in null before anything is
  // recorded.
  expect(await makeAudio({ ...asks, source: undefined }, deps, () => {})).toBe(null);
});

test('without a voice on this computer, one is offered, and the recording is made with it', async () => {
  const asks = { outputType: 'audio', request: 'Ada: Hi.', title: 'Talk', source: 'given' } as const;
  const deps = { wsSlug: 'ws', locale: 'en', t: (key: string) => key } as never;
  setDeviceRoutes({ manifest: { calls: {} }, deviceModelReady: true });
  vi.mocked(lacksPack).mockReturnValueOnce(true).mockReturnValueOnce(true);
  const offer = vi.mocked(offerSpeechModel).mockResolvedValueOnce(false);
  expect(await makeAudio(asks, deps, () => {})).toBe('blocked');
  // Declining the offer stops the work before any request is sent.
  expect(asked).toEqual([]);
  offer.mockResolvedValueOnce(true);
  expect(await makeAudio(asks, deps, () => {})).toMatchObject({ title: 'Talk' });
});

/** So many seconds of a soft tone. */
function wav(sec: number): Uint8Array {
  const samples = Math.round(sec * RATE);
  // A WAV header of 44 bytes, then two bytes for each sample.
  const view = new DataView(new ArrayBuffer(44 + samples * 2));
  const write = (at: number, text: string) => {
    for (const [i, letter] of [...text].entries()) view.setUint8(at + i, letter.charCodeAt(0));
  };
  write(0, 'RIFF');
  // The size leaves out the first eight bytes: one second has 32,000 bytes of sound, so 32,036
  // stands here. The true asks for little-endian, which the format demands.
  view.setUint32(4, 36 + samples * 2, true);
  write(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  // Uncompressed samples, then a single channel.
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, RATE, true);
  view.setUint32(28, RATE * 2, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  write(36, 'data');
  view.setUint32(40, samples * 2, true);
  // A height of 900 out of 32,767 is soft, but not silence.
  for (let i = 0; i < samples; i++) view.setInt16(44 + i * 2, Math.sin(i / 9) * 900, true);
  return new Uint8Array(view.buffer);
}
