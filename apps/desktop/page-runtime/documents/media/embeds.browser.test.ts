/*
 * Checks which addresses become players, how a video's id is read back from a wrapper, and how
 * older embeds and sounds are brought up to date. Each case opens a frame with its own markup,
 * because `migrateEmbedWrappers` works on the whole document. The upkeep tests then compare the
 * resulting elements and, where changes are counted, the `content-changed` messages that were
 * posted. Two of them run the upkeep more than once, since a further pass must neither alter a
 * settled page nor report it again.
 */
import { expect, test } from 'vitest';
import { openFrame } from '../../core/test-frame.ts';
import { getSocialMediaEmbed, newEmbedScript, ytIdFromEmbed } from './embed-markup.ts';
import { migrateEmbedWrappers } from './embed-upkeep.ts';

// The last three rows give null for different reasons: a host that only ends alike, a protocol
// that is not http or https, and a path without an id.
test.each([
  ['https://www.youtube.com/watch?list=a&v=dQw4w9WgXcQ', 'https://www.youtube-nocookie.com/embed/dQw4w9WgXcQ'],
  ['https://youtu.be/dQw4w9WgXcQ?t=4', 'https://www.youtube-nocookie.com/embed/dQw4w9WgXcQ'],
  ['https://m.youtube.com/shorts/dQw4w9WgXcQ', 'https://www.youtube-nocookie.com/embed/dQw4w9WgXcQ'],
  ['https://vimeo.com/76979871/ab12', 'https://player.vimeo.com/video/76979871?h=ab12'],
  ['https://player.vimeo.com/video/76979871', 'https://player.vimeo.com/video/76979871'],
  ['https://notyoutube.com/watch?v=dQw4w9WgXcQ', null],
  ['javascript://youtube.com/watch?v=dQw4w9WgXcQ', null],
  ['https://www.youtube.com/feed', null],
])('%s plays %s', (address, player) => {
  // A refused address opens an empty page, where the lookup yields undefined; `?? null` turns that
  // into the null of the table.
  openFrame(getSocialMediaEmbed(address) ?? '');
  expect(document.querySelector('[data-embed-src]')?.getAttribute('data-embed-src') ?? null).toBe(player);
});

// In the third row both addresses hold an id and the player's wins. In the last, "abc" is shorter
// than the six characters an id needs.
test.each([
  ['data-embed-src="about:blank" data-original-url="https://a.b/watch?x=1&v=abc_DEF-9"', 'abc_DEF-9'],
  ['data-embed-src="about:blank" data-original-url="https://youtu.be/abcdef"', 'abcdef'],
  ['data-embed-src="https://a.b/embed/player1" data-original-url="https://youtu.be/abcdef"', 'player1'],
  ['data-original-url="https://youtu.be/abc"', null],
])('%s shows the video %s', (attributes, id) => {
  openFrame(`<div ${attributes}></div>`);
  expect(ytIdFromEmbed(document.querySelector('div')!)).toBe(id);
});

test('older embeds come into their present form once, and keep the sizes that they have', () => {
  const preview = '<div class="veskarune-embed-preview" style="display: none">Play</div>';
  // The first wrapper has no version, a hidden preview, a player and a script whose type keeps the
  // browser from running it. The second brings a height of 99, which must survive while its width
  // falls back to 560.
  const { posted } = openFrame(
    `<div data-veskarune-embed="youtube" data-original-url="https://youtu.be/abcdef" style="max-width: 640px">${preview}<iframe></iframe><script type="old">1</script></div>` +
      `<div data-veskarune-embed="vimeo" data-veskarune-embed-height="99">${preview}</div>`,
  );
  const [first, second] = [...document.querySelectorAll<HTMLElement>('[data-veskarune-embed]')] as [
    HTMLElement,
    HTMLElement,
  ];
  migrateEmbedWrappers();
  // Sorted because the attributes stand in the order in which they were added, which is not what
  // is tested.
  const sizes = [first, second].map(({ outerHTML }) =>
    outerHTML.match(/embed-(?:width|height)="\d+"/g)?.sort(),
  );
  expect(sizes).toEqual([
    ['embed-height="315"', 'embed-width="640"'],
    ['embed-height="99"', 'embed-width="560"'],
  ]);
  expect(first.querySelectorAll('img')).toHaveLength(1);
  expect(first.querySelector('iframe, [type="old"]')).toBeNull();
  // The preview stays in front and the new script comes last, with the player gone.
  expect([...first.children].map((el) => el.localName)).toEqual(['div', 'script']);
  expect(first.querySelector<HTMLElement>('.veskarune-embed-preview')!.style.display).toBe('flex');
  // Two wrappers changed, yet they are reported together in one message.
  expect(posted('content-changed')).toHaveLength(1);

  // The markup is compared as a whole, so even a style or attribute written a second time in
  // another form would show.
  const settled = document.body.innerHTML;
  migrateEmbedWrappers();
  expect(document.body.innerHTML).toBe(settled);
  expect(posted('content-changed')).toHaveLength(1);

  // A stale script goes; the present one stays.
  const stale = Object.assign(document.createElement('script'), { type: 'old', textContent: '1' });
  // The wrapper has the current version by now, so this goes through `upgradeEmbedRuntime`. The
  // text "1" lacks the word that `isCurrentScript` looks for.
  first.append(stale);
  migrateEmbedWrappers();
  expect(first.querySelectorAll('script')).toHaveLength(1);
  expect(first.querySelector('script')!.textContent).toBe(newEmbedScript().textContent);
});

test('an older embed that holds nothing but its player goes on playing the same video', () => {
  // Neither wrapper names a video in its attributes, so only the iframe's address can tell what it
  // plays.
  openFrame(
    '<div data-veskarune-embed="youtube" data-embed-src="about:blank"><iframe src="https://www.youtube.com/embed/dQw4w9WgXcQ"></iframe></div>' +
      '<div data-veskarune-embed="maps"><iframe src="about:blank#harbour"></iframe></div>',
  );
  migrateEmbedWrappers();
  const [video, map] = [...document.querySelectorAll('[data-veskarune-embed]')];
  expect([...video!.children].map((el) => el.className || el.localName)).toEqual([
    'veskarune-embed-preview',
    'script',
  ]);
  expect(video!.getAttribute('data-embed-src')).toBe('https://www.youtube-nocookie.com/embed/dQw4w9WgXcQ');
  // What no preview could play keeps its player.
  expect(map!.querySelector('iframe')).not.toBeNull();
});

test('an older sound that only names its file can be heard', () => {
  const { posted } = openFrame('<div data-veskarune-audio data-audio-src="data:audio/mpeg,"></div>');
  migrateEmbedWrappers();
  // The second pass must find nothing to do: another `audio` or another message would fail the
  // checks below.
  migrateEmbedWrappers();
  const players = [...document.querySelectorAll('audio[controls]')].map((player) => player.getAttribute('src'));
  expect(players).toEqual(['data:audio/mpeg,']);
  expect(posted('content-changed')).toHaveLength(1);
});
