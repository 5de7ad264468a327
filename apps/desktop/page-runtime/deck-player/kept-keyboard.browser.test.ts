import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { playDeck } from './deck-player.ts';

test('after a press on a sound, keys turn the slides again; whoever came to it by key works it by key', async () => {
  document.body.innerHTML = `<div data-lumivex-presentation><section data-lumivex-slide>1
    <audio controls style="position:fixed;inset:0 auto auto 0;width:300px;height:54px"></audio></section>
    <section data-lumivex-slide>2</section><section data-lumivex-slide>3</section></div>`;
  const player = playDeck(document)!;
  const sound = document.querySelector('audio')!;
  sound.src = URL.createObjectURL(new Blob([silence(20_000)], { type: 'audio/wav' }));
  await userEvent.click(sound, { position: { x: 25, y: 27 } });
  await expect.poll(() => sound.paused).toBe(false);
  await userEvent.keyboard('{PageDown}');
  expect(player.counter()).toBe('2 / 3');
  player.go(0);
  // Tab goes on behind what was pressed: to the time line, and back to the button.
  await userEvent.keyboard('{Tab}{Shift>}{Tab}{/Shift} ');
  await expect.poll(() => sound.paused).toBe(false);
  expect([player.counter(), document.activeElement]).toEqual(['1 / 3', sound]);
  sound.pause();
});

/** A sound of so many samples, 4000 in a second. */
function silence(samples: number): Uint8Array<ArrayBuffer> {
  const file = new Uint8Array(44 + samples).fill(128);
  const view = new DataView(file.buffer);
  const words = { 0: 'RIFF', 8: 'WAVEfmt ', 36: 'data' };
  for (const [at, word] of Object.entries(words)) file.set(new TextEncoder().encode(word), Number(at));
  for (const [at, size] of [
    [4, 36 + samples],
    [16, 16],
    [24, 4000],
    [28, 4000],
    [40, samples],
  ] as const)
    view.setUint32(at, size, true);
  for (const [at, size] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    view.setUint16(at, size, true);
  return file;
}
