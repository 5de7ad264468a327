/*
 * Renders faces in a real browser with pictures painted on a canvas. The first test uses data
 * addresses, which need no source; the second installs a source and settles its promises by hand,
 * to let an answer arrive after the person has changed.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { Av } from '../../summon/people/avatar.tsx';
import { installAvatarSource } from './avatar-source.ts';

/** A picture of its own each time, as a data address. */
function picture(paint: (context: CanvasRenderingContext2D) => void): string {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 80;
  paint(canvas.getContext('2d')!);
  return canvas.toDataURL();
}

const letter = picture((context) => {
  context.fillStyle = '#0b7a4b';
  context.fillRect(0, 0, 80, 80);
  context.fillStyle = '#fff';
  context.font = '48px sans-serif';
  context.fillText('B', 24, 56);
});
/**
 * Eighty stripes, with hues from 0 to 316 and lightness from 30% to 69.5%: many colours, where the
 * letter has a plain ground.
 */
const photo = picture((context) => {
  for (let at = 0; at < 80; at++) {
    context.fillStyle = `hsl(${at * 4} 70% ${30 + at / 2}%)`;
    context.fillRect(at, 0, 1, 80);
  }
});

test('a photo shows; the initials stand in for a letter and for what doesn’t load', async () => {
  const screen = await render(
    <>
      <Av name="Ada Lindqvist" id="ada" url={photo} />
      <Av name="Ben Okafor" id="ben" url={letter} />
      <Av name="Cleo Park" id="cleo" url="data:image/png;base64,broken" />
    </>,
  );
  await expect.element(screen.getByText('BO')).toBeInTheDocument();
  await expect.element(screen.getByText('CP')).toBeInTheDocument();
  expect([...screen.container.querySelectorAll('img')].map(({ src }) => src)).toEqual([photo]);
});

test('a picture that comes late is nobody else’s', async () => {
  const settle: Record<string, (src: string) => void> = {};
  // Each request leaves its resolver under the person's id, so the test decides who is answered
  // when.
  const remove = installAvatarSource((userId) => new Promise((done) => (settle[userId] = done)));
  const face = (id: string) => <Av name={id} id={id} url={`/${id}.png`} />;
  const screen = await render(face('dana'));
  await screen.rerender(face('eve'));
  // Dana's picture comes while Eve is shown, and must not appear on her.
  settle.dana!(photo);
  await expect.element(screen.getByText('E')).toBeInTheDocument();
  expect(screen.container.querySelector('img')).toBeNull();
  settle.eve!(photo);
  await expect.poll(() => screen.container.querySelector('img')?.src).toBe(photo);
  // The source is shared by the whole module, so it would otherwise outlast this test.
  remove();
});
