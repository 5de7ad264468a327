// Pages that a parser puts in another order than they are written in: what somebody changes is all that is new in the file.
import { expect, test } from 'vitest';
import { stripElementIdAttrs } from '#shared/page/editor-marks.ts';
import { construct } from './source-document.ts';
import { beforeChange } from './source-text.ts';
import { pageText } from './write-page.ts';

/** On the screen, what stands between the rows of a table stands before it. */
const TEMPLATE = `<!DOCTYPE html>
<HTML><head><title>a &copy; b</title></head>
<BODY CLASS=x><DIV>Our prices <TABLE>
{% for one in all %}
<TR><td>{{ one }}</td></TR>
{% endfor %}
</TABLE><BR/></DIV><p title='q'>End</p></BODY></HTML>
`;
/**
 * The parser moves the paragraph and the no-break space out in front of the table, as neither may
 * stand between rows. Plain white space would have stayed.
 */
const NOTE = '<DIV>Our <TABLE><tr><td>1</tr><P>prices</P><tr>&nbsp;<td>2</table>&copy;</DIV>';
/**
 * The bold element is still open when the first paragraph ends, so the parser opens another in the
 * second paragraph, for which the file has no tag.
 */
const CROSSED = "<BODY CLASS=x><P>One <B>two</P><P>three</B> four</P>\n<P TITLE='q'>End</P></BODY>";
/**
 * Text behind the end tags of body and html still becomes part of the body, so a change to it must
 * be written behind those tags.
 */
const BEHIND = '<html><BODY CLASS=x><P>Our</P>\n</BODY>\n</html>\nprices\n<SCRIPT SRC=x></SCRIPT>';

type Change = (doc: Document) => void;

/**
 * Changes only the first text node that holds the words, and keeps the node itself. Without a
 * match nothing changes, and the comparison fails.
 */
const types =
  (from: string, to: string): Change =>
  (doc) => {
    const texts = doc.createTreeWalker(doc.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode as Text;
      if (text.data.includes(from)) return void (text.data = text.data.replace(from, to));
    }
  };

/**
 * Offset 4 passes over "Our ", and the next 6 letters are "prices". The parser has joined the
 * loop's lines to this same text node, so the split also parts words from different places of the
 * file.
 */
const makesBold: Change = (doc) => {
  const [before, words] = [doc.createElement('b'), doc.querySelector('div')!.firstChild as Text];
  const chosen = words.splitText(4);
  chosen.splitText(6).before(before);
  before.append(chosen);
};

// When its only row goes, the tbody that the parser had added needs tags of its own, since no row
// is left to imply it. With a second row it needs none.
test.each<[what: string, page: string, change: Change, from: string, to: string]>([
  ['a word before such a table', TEMPLATE, types('prices', 'costs'), 'prices', 'costs'],
  ['words between its rows', TEMPLATE, types('one in all', 'one in them'), 'one in all', 'one in them'],
  [
    'both',
    TEMPLATE,
    (doc) => {
      types('prices', 'costs')(doc);
      types('endfor', 'end')(doc);
    },
    'prices',
    'costs',
  ],
  ['a bold word', TEMPLATE, makesBold, 'prices', '<b>prices</b>'],
  [
    'a row that is gone',
    TEMPLATE,
    (doc) => doc.querySelector('tr')!.remove(),
    '<TR><td>{{ one }}</td></TR>\n{% endfor %}\n',
    '<tbody>\n{% endfor %}\n</tbody>',
  ],
  [
    'a new row',
    TEMPLATE,
    (doc) => doc.querySelector('tr')!.after(doc.createElement('tr')),
    '</TR>',
    '</TR><tr></tr>',
  ],
  [
    'a paragraph that is gone, and whose bold words went on',
    CROSSED,
    (doc) => doc.querySelector('p')!.remove(),
    '<P>One <B>two</P><P>three</B>',
    '<P><b>three</b>',
  ],
  ['a paragraph between the rows', NOTE, types('prices', 'costs'), 'prices', 'costs'],
  ['a word behind the page', BEHIND, types('prices', 'costs'), 'prices', 'costs'],
  [
    'a line in a page with more behind it',
    BEHIND,
    (doc) => doc.querySelector('p')!.after(doc.createElement('hr')),
    '</P>',
    '</P><hr>',
  ],
])('%s is all that changes in the file', (what, page, change, from, to) => {
  const copy = construct(page);
  beforeChange(copy.doc);
  change(copy.doc);
  const written = stripElementIdAttrs(pageText(copy));
  // Replaces the first occurrence only; "both" needs its second replacement below.
  const wanted = page.replace(from, to);
  expect(written).toBe(what === 'both' ? wanted.replace('endfor', 'end') : wanted);
});
