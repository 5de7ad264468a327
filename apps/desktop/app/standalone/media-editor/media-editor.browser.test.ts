/*
 * Puts markup into a live page, lets the media editor box it, and compares both the page and a
 * saved copy with what is expected. Importing start.ts boots the editor and sets the global that
 * the tests use. They share one document, one observer and one address, so each starts by
 * replacing the body's content through the helper, and a changed address has to be put back.
 */
import { expect, test } from 'vitest';
import './start.ts';

const editor = window.lxMediaEditor!;

/** The page as it would be saved, after the editor has worked on it. */
async function edited(
  markup: string,
  work?: (page: HTMLElement) => void,
): Promise<{ page: HTMLElement; saved: string }> {
  // The new main element arrives as one added node, and the observer's callback looks through it
  // for media. That callback runs only after this code yields, hence the wait below.
  document.body.innerHTML = `<main>${markup}</main>`;
  const page = document.body.firstElementChild as HTMLElement;
  // What is added is wrapped by the observer.
  await new Promise((resolve) => setTimeout(resolve));
  work?.(page);
  // serializeClone changes what it is given, so it gets a copy and the page keeps its boxes. The
  // copied box numbers still lead to the kept originals.
  return { page, saved: editor.serializeClone(page.cloneNode(true) as HTMLElement).innerHTML };
}

// An expected text is the kind, then the host, id or source. "abcde" is one character short of a
// YouTube id and falls through to a link. FILM.MP4 counts as a video because the ending is tested
// on the path alone, without query, fragment or regard to case.
test.each([
  ['', 'none'],
  ['javascript:alert(1)', 'invalid'],
  ['ftp://a.test/b.mp4', 'invalid'],
  ['https://www.youtube.com/watch?list=x&v=abc-DEF_1', 'youtube abc-DEF_1'],
  ['https://youtu.be/abcdef', 'youtube abcdef'],
  ['https://youtu.be/abcde', 'link youtu.be'],
  ['https://vimeo.com/video/12345', 'vimeo 12345'],
  ['https://a.test/FILM.MP4?x=1#t=2', 'video https://a.test/FILM.MP4?x=1#t=2'],
  ['media/song.opus', 'audio media/song.opus'],
  ['https://a.test/b.avif', 'image https://a.test/b.avif'],
  ['https://www.a.test/b', 'link a.test'],
])('"%s" is %s', (pasted, expected) => {
  const address = editor.classifyMediaUrl(` ${pasted} `) as {
    kind: string;
    id?: string;
    src?: string;
    host?: string;
  };
  // A link has both a host and a source, so the host is asked for first. For "none" and "invalid"
  // the filter leaves the kind alone.
  expect([address.kind, address.host ?? address.id ?? address.src].filter(Boolean).join(' ')).toBe(expected);
});

const YOUTUBE = '<iframe src="https://www.youtube.com/embed/abcdef" id="f"></iframe>';

// The comparison is by text, so the markup is written the way a browser serializes it, with
// loop="" and &amp;amp; in place.
test('media is boxed while it is edited, and saved exactly as its author wrote it', async () => {
  const markup = [
    '<video id="v" loop="" poster="p.png" class="wide"><source src="a.mp4"><track src="a.vtt"></video>',
    '<audio src="a.mp3"></audio>',
    `<p>${YOUTUBE}</p>`,
    '<iframe src="https://player.vimeo.com/video/1"></iframe>',
    '<img src="data:," alt="A &amp; B">',
  ].join('');
  const { page, saved } = await edited(markup);
  const kinds = [...page.querySelectorAll('[data-lx-media]')].map((box) => box.getAttribute('data-lx-media'));
  expect(kinds).toEqual(['video', 'audio', 'youtube', 'embed', 'image']);
  expect(page.querySelector('[data-lx-media="video"]')!.outerHTML).toMatch(
    /data-media-src="a.mp4" data-poster="p.png"/,
  );
  expect(saved).toBe(markup);
  // Saving worked on the copy: the page itself still has its five boxes.
  expect(page.querySelectorAll('[data-lx-media]')).toHaveLength(5);
});

// The last case carries a box number under which no original is kept, so serializing leaves the
// element alone.
test('what is no media of the page stays as it is', async () => {
  const markup = [
    '<video></video>',
    '<iframe src="https://a.test/map"></iframe>',
    '<img data-lx-media="a tree" src="data:,">',
    '<div data-lx-media="video" data-lx-media-box="99999">x</div>',
  ].join('');
  const { page, saved } = await edited(markup);
  expect([page.innerHTML, saved]).toEqual([markup, markup]);
});

test('markers of older pages become ordinary media', async () => {
  const { saved } = await edited(
    `<div data-veskarune-embed="1" data-embed-src="about:blank" data-original-url="https://youtube.com/watch?v=abcdef" data-veskarune-embed-width="400"></div>
     <div data-veskarune-audio="1" data-audio-src="a.mp3"></div><div data-veskarune-embed="1" data-embed-src="about:blank"></div>`,
  );
  expect(saved).toMatch(/max-width: 400px;[^>]*><iframe src="https:\/\/www\.youtube\.com\/embed\/abcdef"/);
  expect(saved).toContain('<audio src="a.mp3" controls=""></audio>');
  expect(saved).toContain('<div data-veskarune-embed="1" data-embed-src="about:blank"></div>');
});

test('whoever only reads the page is offered no other source, and sees the media of older pages', async () => {
  const address = location.href;
  history.replaceState(null, '', '?mode=preview');
  const { page } = await edited(
    '<img src="data:,"><div data-veskarune-audio="1" data-audio-src="a.mp3"></div>',
  );
  // Put back before the expectation, so that a failing one doesn't leave the next test in preview
  // mode.
  history.replaceState(null, '', address);
  expect(page.innerHTML).toBe('<img src="data:,"><audio src="a.mp3" controls=""></audio>');
});

// The box is looked up anew for each call, because a successful change replaces it. The quote in
// the second address must come out as an entity, or it would end the src attribute early.
test('another source replaces the media; an address without media is refused', async () => {
  const { saved, page } = await edited(YOUTUBE, (main) => {
    const box = () => main.querySelector('[data-lx-media]')!;
    expect(editor.changeSource(box(), 'https://a.test/page')).toBe(false);
    expect(editor.changeSource(box(), 'https://a.test/x.mp4?a="onerror=1')).toBe(true);
  });
  expect(page.querySelectorAll('[data-lx-media="video"]')).toHaveLength(1);
  expect(saved).toBe('<video src="https://a.test/x.mp4?a=&quot;onerror=1" controls=""></video>');
});
