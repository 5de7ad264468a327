/*
 * Recolours a small deck as text and as a copy, takes the colours back through the journal, and
 * then checks how a deck's hue, swatches and offered families are found. The journal is shared by
 * the whole module, so the tests that use the id "theme" each write their own entry before they
 * revert it.
 */
import { describe, expect, it } from 'vitest';
import type { ContentReport } from '#shared/frame/content-report.ts';
import { hexOf, type Triple } from '#shared/page/hex-colour.ts';
import { type HueRotation, oklchToRgb, recolour, rgbToOklch } from '#shared/page/hue-rotation.ts';
import { FrameDocSeq } from '../editor/frame/document-sequence.ts';
import { deckLook, paletteHue } from './deck-look.ts';
import { landColours, recolourDocument, recolourHtml, revertRecolour } from './deck-recolour.ts';
import { customScheme, deckSchemes } from './deck-schemes.ts';
import { followColours, landContentReport } from './land-frame-report.ts';
import { construct } from './source-document.ts';
import { pageText } from './write-page.ts';

const turn: HueRotation = { centre: 25, delta: 120, width: 50 };
const green = recolour('#cc3333', turn);

/**
 * Four places may turn: both styles, the link's style and the fill. The selector #add, the href,
 * the url() and the script's text look like colours or colour attributes and must stay.
 */
const deck = `<!doctype html><html><head><title>Talk</title><style>
#add { color: #cc3333 }  /* as the author
  wrote it */
</style><style>h1{color:#CC3333}</style></head>
<body data-lumivex-ele-id="b"><a  href="#c33"  data-lumivex-ele-id="a" style='color:#c33'>one</a>
<svg data-lumivex-ele-id="s"><rect data-lumivex-ele-id="r" fill="#cc3333" stroke="url(#c33)"></rect></svg>
<script>var colour = ' fill="none"';</script></body></html>`;
/**
 * A string pattern replaces its first match only and minds the case, so each one carries enough of
 * its surroundings to hit one place.
 */
const turned = deck
  .replace('#add { color: #cc3333', `#add { color: ${green}`)
  .replace('#CC3333', green)
  .replace("'color:#c33'", `'color:${green}'`)
  .replace('fill="#cc3333"', `fill="${green}"`);

describe('a recoloured page', () => {
  it('differs from the old one in its colours only, as text and as a copy', () => {
    expect(recolourHtml(deck, turn)).toBe(turned);
    const copy = construct(deck);
    expect(recolourDocument(copy.doc, turn)).toBe(4);
    // The copy writes a changed attribute in double quotes; the double spaces in the same tag
    // stay.
    expect(pageText(copy)).toBe(turned.replace(/'(color:#\w+)'/, '"$1"'));
  });

  it('gets its colours back once, but for those that were chosen since', () => {
    const { doc } = construct(deck);
    recolourDocument(doc, turn, 'theme');
    doc.querySelector('rect')!.setAttribute('fill', 'gold');
    // The fill no longer reads as the recolouring left it, so it is skipped: 3 of 4.
    expect(revertRecolour(doc, 'theme')).toBe(3);
    expect(doc.querySelector('rect')!.getAttribute('fill')).toBe('gold');
    expect(doc.querySelector('a')!.getAttribute('style')).toBe('color:#c33');
    // The first call has removed the journal entry.
    expect(revertRecolour(doc, 'theme')).toBe(0);
  });

  it('gets them back after its copy was read anew, the styles too', () => {
    const before = construct(deck);
    recolourDocument(before.doc, turn, 'theme');
    const again = construct(pageText(before));
    // The journal's nodes belong to the old document, so the styles are found by their recoloured
    // text and the attributes by the ids a and r.
    expect(revertRecolour(again.doc, 'theme')).toBe(4);
    expect(recolourHtml(pageText(again), turn)).toBe(pageText(before));
  });

  it('follows what the frame tells about a theme', () => {
    followColours(landColours);
    const copy = construct(deck);
    const frame = { sequence: new FrameDocSeq(), unplaced: new Set<string>(), readPage: () => {} };
    const report = (colours: Partial<ContentReport>) =>
      landContentReport(copy, { selector: 'body', machine: true, recolourId: 'theme', ...colours }, frame);
    // Nothing lands from a turn of 400 degrees, and as it isn't null it doesn't take the theme
    // back either.
    expect(report({ recolour: { ...turn, delta: 400 } })).toBe(false);
    expect(report({ recolour: turn })).toBe(true);
    expect(copy.doc.querySelector('rect')!.getAttribute('fill')).toBe(green);
    expect(report({ recolour: null })).toBe(true);
    expect(copy.doc.querySelector('rect')!.getAttribute('fill')).toBe('#cc3333');
  });
});

describe('the look of a deck', () => {
  const colour = (hue: number, chroma = 0.1, light = 0.6): Triple => oklchToRgb(light, chroma, hue);

  // Of three equal colours a window of 25 degrees to each side holds a third, less than the half
  // that width 50 needs. Two equal ones reach exactly half, which is enough. 350 and 10 average to
  // 0 because hues are summed as vectors.
  it.each([
    ['three colours apart', [colour(20), colour(140), colour(260)], { hue: expect.any(Number), width: 180 }],
    ['two of equal strength', [colour(25), colour(255)], { hue: 25, width: 50 }],
    ['mostly reds, on both sides of 0', [colour(350), colour(10), colour(200, 0.05)], { hue: 0, width: 50 }],
    ['greys', [colour(0, 0), [1, 1, 1] as Triple], null],
    ['a single faint colour', [colour(25, 0.03)], null],
  ])('finds the family in %s', (_what, colours, expected) => {
    expect(paletteHue(colours)).toEqual(expected);
  });

  it('takes the colours that stand for a slide', () => {
    const css = `.a{background:#fff7f7;color:#331111} b{color:#cc3333} i{color:#cc3333} u{color:#2266cc}`;
    // Red counts three times, the attribute included, and so outweighs the single blue, which
    // becomes the accent for being at least 40 degrees away.
    expect(deckLook(`<STYLE>${css}</STYLE><p style="color:#cc3333">`)).toEqual({
      hue: { hue: expect.closeTo(25, -1), width: 50 },
      swatches: { surface: '#fff7f7', ink: '#331111', primary: '#cc3333', accent: '#2266cc' },
    });
    // A lone mid-tone offers no light or dark entry, so the fixed defaults step in.
    expect(deckLook('<p fill="#cc3333">')!.swatches).toMatchObject({ surface: '#ffffff', ink: '#1f2328' });
    expect(deckLook('<p style="color:#333">')).toBeNull();
    // However strong a marker or a line is.
    const design =
      ':root { --ground: #fdfcf6; --primary: #1c4a5a; } p { color: #ffd84a; border: 1px solid #d8635a; }';
    // With both names present the stronger of the two decides, and the palette isn't consulted.
    expect(deckLook(`<style>${design}</style>`)!.hue).toEqual({ hue: 224, width: 50 });
  });

  it('offers families that differ from its own, and turns onto their hues', () => {
    const look = deckLook(`<p fill="${hexOf(colour(25, 0.12))}">`)!;
    const from = (hue: number) => deckSchemes({ ...look, hue: { hue, width: 50 } }).map(({ id }) => id);
    // Red at 25 is 19 degrees from 44 and is left out; from 45 it is 20, which is enough.
    expect(from(44)).toEqual(['current', 'amber', 'lime', 'green', 'teal', 'blue', 'violet', 'pink']);
    expect(from(45)).toContain('red');
    const violet = deckSchemes(look).find(({ id }) => id === 'violet')!;
    // A precision of -1 allows a difference of less than 5 degrees.
    expect(hueOfHex(violet.swatches.primary)).toBeCloseTo(295, -1);
  });

  it('makes a family of a typed colour', () => {
    const look = deckLook('<p fill="#cc3333">')!;
    const custom = customScheme(look, ' 2266CC ')!;
    expect(custom).toMatchObject({ id: 'custom', hue: Math.round(hueOfHex('#2266cc')) });
    expect(hueOfHex(custom.swatches.primary)).toBeCloseTo(custom.hue, -1);
    // Too grey, not hex digits, or not three or six of them.
    for (const typed of ['#888', 'blue', '12', '']) expect(customScheme(look, typed)).toBeNull();
  });
});

function hueOfHex(hex: string): number {
  const part = (at: number) => Number.parseInt(hex.slice(at, at + 2), 16) / 255;
  return rgbToOklch(part(1), part(3), part(5))[2];
}
