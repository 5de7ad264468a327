/*
 * Checks that a page changed both in the editor and by another program keeps that program's
 * spelling after the merge. Each case edits a live copy of a base text and takes a second text as
 * the outside change. The pages are merged in the form that browsers write, then mergedCopy brings
 * the outside text to that result.
 */
import { expect, test } from 'vitest';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { mergePages } from '#shared/page/merging/merge-pages.ts';
import { mergedCopy } from './merged-copy.ts';
import { construct } from './source-document.ts';
import { pageText, writtenAnew } from './write-page.ts';

/** As a designer writes it, in no way as browsers do. */
const page = (title: string, first: string, ...more: string[]) => `<?xml version="1.0"?>
<!DOCTYPE html>
<html lang='en'>
<head><title>Plan</title><link rel=stylesheet href='a.css'/></head>
<body>
<h1 class='big'>${title}</h1>
<p>${first} &copy; me<br/>
<ul><li>One<li>Two &mdash; and</ul>
${more.map((line) => `<p class=x>${line}\n`).join('')}<p>The end
</body>
</html>
`;

test.each([
  [
    'another line',
    page('Plan', 'Text'),
    page('The plan', 'Text'),
    page('Plan', 'Old text'),
    page('The plan', 'Old text'),
  ],
  [
    'new lines above',
    page('Plan', 'Text', 'last'),
    page('Plan', 'Text', 'last'),
    page('Plan', 'Text', 'new', 'newer', 'last'),
    page('Plan', 'Text', 'new', 'newer', 'last!'),
  ],
])(
  'what another program changes, %s, leaves the rest of the file as its author wrote it',
  (_, base, mine, theirs, both) => {
    // Where a case gives one text for both base and mine, the last p.x becomes "last!"; otherwise
    // the heading becomes "The plan".
    const own = construct(base);
    // The person writes in it.
    if (mine === base) [...own.doc.querySelectorAll('p.x')].at(-1)!.firstChild!.nodeValue = 'last!\n';
    else own.doc.querySelector('h1')!.textContent = 'The plan';
    // All inputs of the merge pass through the same writer, so quotes or left-out end tags don't
    // count as changes.
    const asWritten = (text: string) =>
      writtenAnew({ doc: parsePage(text), healedCount: 0, isFullDocument: true });
    const merged = mergePages(asWritten(base), writtenAnew(own), asWritten(theirs))!;
    const copy = mergedCopy(theirs, merged);
    expect(withoutIds(pageText(copy))).toBe(both);
    // The frame finds each element by the id that it has there.
    const idOf = (doc: Document, words: string) =>
      [...doc.querySelectorAll('h1, p, li')]
        .find((el) => el.textContent.startsWith(words))!
        .getAttribute('data-lumivex-ele-id');
    for (const words of ['The end', 'One', 'Two']) expect(idOf(copy.doc, words)).toBe(idOf(own.doc, words));
  },
);

/**
 * The expected texts hold no ids; the space before the attribute has to go with it.
 */
const withoutIds = (text: string) => text.replace(/ data-lumivex-ele-id="[^"]*"/g, '');
