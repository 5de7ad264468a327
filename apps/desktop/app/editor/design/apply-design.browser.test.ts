import { expect, test } from 'vitest';
import { applyDocDesign, applyDocTheme, wornDocDesign } from '#shared/documents/dom/apply-design.ts';

const FONT = 'https://fonts.googleapis.com/css2?family=';
const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html');
const documentWith = (head: string) =>
  parse(`<head>${head}</head><article data-lx-doc data-lx-doc-look="docs"></article>`);
const design = (css: string, fonts: string[] = []) => ({ slug: 'a', name: 'A', css, fonts });
const headOf = (doc: Document) =>
  [...doc.head.children].map((el) => el.getAttribute('href') ?? (el.id || el.attributes[0]?.name));

test('a design replaces the one before with its fonts, and leaves the theme and other styles', () => {
  const doc =
    documentWith(`<link rel="stylesheet" href="/static/doc/a.css"><link rel="stylesheet" href="${FONT}Old">
    <style id="loose">[data-lx-doc-tab] {}</style><style id="lx-own">[data-lx-doc] {}</style><style id="plain">p {}</style>`);
  applyDocTheme(doc, 'sand');
  const next = design('h1 {}', [`${FONT}One`, 'https://elsewhere.invalid/a.css', `${FONT}Two`]);
  expect([applyDocDesign(doc, next), applyDocDesign(doc, next)]).toEqual([true, false]);
  const kept = ['lx-own', 'plain', 'data-lx-doc-theme'];
  expect(headOf(doc)).toEqual(['/static/doc/a.css', `${FONT}One`, `${FONT}Two`, 'data-lx-doc-design', ...kept]);

  expect([applyDocDesign(doc, null), applyDocDesign(doc, null)]).toEqual([true, false]);
  expect(headOf(doc)).toEqual(['/static/doc/a.css', ...kept]);
  expect(doc.body.innerHTML).toContain('data-lx-doc-look="modern"');
});

test('what a document wears can be put on again', () => {
  const doc = documentWith(
    `<link rel="stylesheet" href="${FONT}Old"><style>[data-lx-doc-tab] {}</style><style>p {}</style>`,
  );
  const own = wornDocDesign(doc);
  expect(own).toEqual({ slug: 'own', name: 'own', css: '[data-lx-doc-tab] {}', fonts: [`${FONT}Old`] });
  applyDocDesign(doc, design('h1 {}', [`${FONT}One`]));
  expect(wornDocDesign(doc)).toEqual({ slug: 'a', name: 'a', css: 'h1 {}', fonts: [`${FONT}One`] });
  applyDocDesign(doc, own);
  expect(wornDocDesign(doc)).toEqual(own);
  applyDocDesign(doc, null);
  expect(wornDocDesign(doc)).toBeNull();
});

test('the styles of a design never become markup of the saved page', () => {
  const doc = documentWith('');
  applyDocDesign(doc, design('</StYle><script>alert(1)</script>'));
  expect(parse(doc.documentElement.outerHTML).scripts).toHaveLength(0);
});

test('a page that is no document stays as it is', () => {
  const doc = parse('<p>Words</p>');
  expect([applyDocDesign(doc, design('p {}')), applyDocTheme(doc, 'sand')]).toEqual([false, false]);
});
