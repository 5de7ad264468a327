/*
 * Runs the hygiene functions on short pieces of markup and compares exact results. Progress checks
 * answer yes or no, the strippers give back the remaining text, and the media fallback also counts
 * what it changed. Tables hold most edge cases, where null as the expected text means that the
 * input must come back unchanged.
 */
import { describe, expect, it } from 'vitest';
import { fallbackUnresolvedMediaMarkers, tastefulImagePlaceholderSvg } from './media-markers.ts';
import { htmlBodyIsContentless, progressiveFrameWritable } from './page-progress.ts';
import {
  neutralizeUnterminatedTrailingScript,
  stripAiStreamingBanner,
  stripInvalidStylesheetLinks,
  stripTestPlanBlock,
  stripUnterminatedTrailingScript,
} from './reply-leftovers.ts';
import { STREAMING_BANNER_ATTR } from './streaming-banner.ts';

describe('a page that is still being written', () => {
  // An opening tag other than br or wbr counts as something to see, so even an empty div makes the
  // page not empty. Words in scripts, comments and templates, or after the body's end, don't
  // count.
  it.each([
    ['', true],
    ['<head><title>x</title></head> <br> <wbr/>&nbsp;', true],
    ['<body class="a"><script>words</script><!-- words --><template><p>x</p></template></p></body>words', true],
    ['<body><div></div></body>', false],
    ['<body>a</body>', false],
  ])('has nothing to see in %s: %s', (html, isEmpty) => {
    expect(htmlBodyIsContentless(html)).toBe(isEmpty);
  });

  // A tag that is cut off at the end is dropped before the body is judged: "Pla" is already text,
  // while the half-written h1 leaves nothing.
  it.each([
    ['<head><style>p{}</style></head><body><h1>Pla', true],
    ['<head><style>p{}</style></head><body><h1 cla', false],
    ['<head><style>p{}</style></head><bod', false],
    ['<head></head><body><h1>Plan', false],
    ['<head><style>p{}', false],
  ])('can be shown from %s: %s', (html, isWritable) => {
    expect(progressiveFrameWritable(html)).toBe(isWritable);
  });
});

describe('what a reply leaves behind', () => {
  const plan = '{"plans": [{"a": 1}]}';

  // Only an object with a plans array is cut out by its braces, and text after it stays. Without
  // one, everything from the marker goes, unless a closing html tag follows. A FILE line after the
  // marker leaves the reply whole.
  it.each([
    [`<p>page</p>\n\n=== TEST PLAN ===\n\`\`\`json\n${plan}\n\`\`\`\n`, '<p>page</p>'],
    [`<p>page</p>\n=== test plan ===\n\`\`\`\n${plan}\n\`\`\`\nmore`, '<p>page</p>\nmore'],
    ['<p>page</p>\n=== TEST PLAN ===\nnothing', '<p>page</p>\n'],
    [`a\n=== TEST PLAN ===\n=== FILE: b.html ===\n${plan}`, null],
    ['<pre>\n=== TEST PLAN ===\n{"other": 1}</pre></html>', null],
    ['no plan', null],
  ])('test plan in %j', (reply, page) => {
    expect(stripTestPlanBlock(reply)).toBe(page ?? reply);
  });

  it('takes script files out of the stylesheets, and nothing else', () => {
    // The query is cut off before the ending is tested, so a.css?x=b.js still counts as a
    // stylesheet.
    const rest = '<link rel="stylesheet" href="a.css?x=b.js"><link rel=preload href=a.js><p>';
    const wrong = '<link rel="stylesheet" href="a.js?v=1"><LINK href=b.mjs rel=stylesheet>';
    expect(stripInvalidStylesheetLinks(wrong + rest)).toBe(rest);
  });

  it('cuts a script that never ends', () => {
    const open = '<script>a()</script><p>x</p><SCRIPT>b(';
    expect(stripUnterminatedTrailingScript(open)).toEqual({
      html: '<script>a()</script><p>x</p>',
      stripped: true,
    });
    expect(stripUnterminatedTrailingScript('<script>a()</script >')).toEqual({
      html: '<script>a()</script >',
      stripped: false,
    });
    expect(neutralizeUnterminatedTrailingScript(open)).toBe('<script>a()</script><p>x</p>');
  });

  it('takes out the note that a page shows while it is written', () => {
    const banner = `<div ${STREAMING_BANNER_ATTR}><div>Writing…</div></div>`;
    expect(stripAiStreamingBanner(`<p>a</p>${banner}<p>b</p>`)).toBe('<p>a</p><p>b</p>');
  });
});

describe('pictures and sounds that never came', () => {
  // The counts are pictures drawn, pictures taken out and sounds taken out.
  it.each([
    ['<img data-lx-media="a tree"><p>x</p>', '<p>x</p>', [0, 1, 0]],
    ['<img data-lx-media="a tree" src="t.png">', null, [0, 0, 0]],
    [
      '<audio data-lx-audio="speech"><b>no</b></audio><audio data-lx-audio=record></audio>',
      '<audio data-lx-audio=record></audio>',
      [0, 0, 1],
    ],
    ['<audio data-lx-audio="music"><source src="a.mp3"></audio>', null, [0, 0, 0]],
  ])('%s', (html, after, [placeholders, removed, audioRemoved]) => {
    expect(fallbackUnresolvedMediaMarkers(html)).toEqual({
      html: after ?? html,
      placeholders,
      removed,
      audioRemoved,
    });
  });

  it('are drawn where the page needs something in their place', () => {
    const page = `<img class="wide" data-lx-media='q' data-lx-fallback="KEEP" alt="A &amp; B" width="640" src="">`;
    const { html, placeholders } = fallbackUnresolvedMediaMarkers(page);
    expect(placeholders).toBe(1);
    // The alt text is decoded before it is drawn, or its ampersand would be escaped twice. The
    // missing height falls back to 500.
    expect(html).toBe(
      `<img src="${tastefulImagePlaceholderSvg('A & B', 640, 500)}" class="wide" alt="A &amp; B" width="640">`,
    );
    const svg = decodeURIComponent(tastefulImagePlaceholderSvg('A & "B"'));
    expect(svg).toContain('aria-label="A &amp; &quot;B&quot;"');
    // From the usual 800 by 500: radius 500 × 0.12 = 60, bar width 800 × 0.36 = 288.
    expect(svg).toContain(
      '<circle cx="400" cy="210" r="60"/><rect x="256" y="300" width="288" height="14" rx="7"/>',
    );
    expect(() => tastefulImagePlaceholderSvg('😀'.repeat(90))).not.toThrow();
  });
});
