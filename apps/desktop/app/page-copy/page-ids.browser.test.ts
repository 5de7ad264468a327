/*
 * Checks where textWithTagIds puts element ids into source text, and that it leaves everything
 * else in that text alone.
 */
import { expect, test } from 'vitest';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { construct } from './source-document.ts';
import { textWithTagIds } from './write-page.ts';

test('an id stands behind the other attributes, as on the screen, also in a tag that ends itself', () => {
  // The slash in alt="a/" belongs to the value, and the path has a space before its closing slash,
  // which must stay behind the id.
  const text = textWithTagIds(
    construct('<svg><rect x="1" fill="red"/><path d="M0 0" /></svg><img alt="a/" src="b"/>'),
  );
  const id = ` ${ELEMENT_ID_ATTR}="\\w+"`;
  expect(text).toMatch(
    new RegExp(`<rect x="1" fill="red"${id}/><path d="M0 0"${id} /></svg><img alt="a/" src="b"${id}/>`),
  );
});

test('ids are all that is added to a page from elsewhere', () => {
  const page = `<!doctype html>
<title>Caf&eacute;</title>
<h1 Class='a'>Caf&eacute;&nbsp;</h1>
<table><form><tr><td><input name=a><td><input name=b></form></table>
`;
  const copy = construct(page);
  const text = textWithTagIds(copy);
  // Taking the ids out again, each with its leading space, has to give the author's text to the
  // letter.
  expect(text.replace(new RegExp(` ${ELEMENT_ID_ATTR}="[^"]*"`, 'g'), '')).toBe(page);
  for (const name of ['h1', 'td', 'input'])
    expect(text).toMatch(new RegExp(`<${name}\\b[^>]* ${ELEMENT_ID_ATTR}=`));
});
