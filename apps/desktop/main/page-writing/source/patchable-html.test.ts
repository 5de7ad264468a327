/*
 * Pins down that an edit through PatchableHtml changes only its own spot in the source. The cases
 * parse a small page, edit it and compare the serialized text exactly, so quotes, capitals,
 * spacing and entities count too. The last test does without the `edited` helper, because it looks
 * into the parsed tree and expects serialize to throw.
 */
import { expect, test } from 'vitest';
import { isEl } from './page-tree.ts';
import { markup, PatchableHtml } from './patchable-html.ts';

const edited = (source: string, edit: (page: PatchableHtml) => void) => {
  const page = new PatchableHtml(source);
  edit(page);
  return page.serialize();
};
/**
 * Unquoted values, spaces around `=`, CRLF and cells without end tags: writing this anew from the
 * tree would come out differently.
 */
const SLOPPY = `<!DOCTYPE HTML>\r\n<P CLASS='a'  title = b&amp;c >One &eacute;<br>two\r\n<TABLE><TR><TD>1<TD id=x>2</TABLE><!-- end -->`;

test('a page without edits is its own text', () => {
  expect(edited(SLOPPY, () => {})).toBe(SLOPPY);
});

test.each<[string, string, (page: PatchableHtml) => void, string]>([
  ['a value', `<p a='1' B=2 >x`, (p) => p.setAttr(p.all('p')[0]!, 'b', '"3"'), `<p a='1' b="&quot;3&quot;" >x`],
  ['a removed one', `<p a='1'  b=2 c>x`, (p) => p.removeAttr(p.all('p')[0]!, 'b'), `<p a='1' c>x`],
  [
    'new ones of a tag that closes itself',
    '<svg viewBox="0 0 1 1"><use xlink:href="#a" /></svg>',
    (p) => {
      // The tree knows this attribute as `href`, while the source spells it `xlink:href`, and the
      // edit has to find that spelling.
      const [use] = p.all('use');
      p.setAttr(use!, 'x', '1');
      p.setAttr(use!, 'y', '2');
      p.setAttr(use!, 'href', '#b');
      p.setAttr(p.all('svg')[0]!, 'viewBox', '0 0 2 2');
    },
    '<svg viewBox="0 0 2 2"><use xlink:href="#b" x="1" y="2" /></svg>',
  ],
  [
    'a new one behind a value without quotes',
    '<a href=b/>x</a>',
    (p) => p.setAttr(p.all('a')[0]!, 'c', ''),
    '<a href=b/ c="">x</a>',
  ],
  [
    'one set back',
    `<p a='1'>x`,
    (p) => {
      // Attributes are compared with those before the first change, so 2 and then 1 again leaves
      // nothing to splice.
      p.setAttr(p.all('p')[0]!, 'a', '2');
      p.setAttr(p.all('p')[0]!, 'a', '1');
    },
    `<p a='1'>x`,
  ],
])('attributes: %s', (_, source, edit, result) => {
  expect(edited(source, edit)).toBe(result);
});

test('new content stands between the element’s own tags, and what moves keeps its text', () => {
  const source = `<DIV><P>a&nbsp;<B X='1'>b</B></P>\n<i>c</i></DIV><p>rest &copy;`;
  const result = edited(source, (page) => {
    const [div] = page.all('div');
    const [bold] = page.all('b');
    page.setAttr(bold!, 'y', '2');
    // The `i` isn't among the new children, so it leaves the page and its edit is skipped.
    page.setAttr(page.all('i')[0]!, 'gone', '');
    page.setChildren(div!, ['1 < 2 ', bold!, markup('<svg><path d="M0 0"/></svg>')]);
  });
  expect(result).toBe(
    `<DIV>1 &lt; 2 <B X='1' y="2">b</B><svg><path d="M0 0"></path></svg></DIV><p>rest &copy;`,
  );
});

test('a cell that the page never closes is changed in its place', () => {
  // The end of the open cell is noted before its `1` is detached; otherwise the result would be
  // `91`.
  const result = edited(SLOPPY, (page) => page.setChildren(page.all('td')[0]!, ['9']));
  expect(result).toBe(SLOPPY.replace('>1<', '>9<'));
});

test('an edited element that the page doesn’t write fails instead of vanishing', () => {
  const page = new PatchableHtml('<table><tr><td>1</table>');
  // The parser added this `tbody`, so the source has no start tag to patch.
  page.setAttr(page.all('tbody')[0]!, 'a', '');
  expect(isEl(page.all('tbody')[0])).toBe(true);
  expect(() => page.serialize()).toThrow('no source location');
});
