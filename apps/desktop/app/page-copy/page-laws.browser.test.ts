/*
 * Tests rules that hold for any page copy, using pages and edits drawn from seeded random numbers.
 * RandomPage makes both the untidy source text and the changes to the parsed document. Each test
 * constructs a copy, calls beforeChange before touching its document, changes it and compares what
 * pageText writes. The seed stands in the failure messages, and the same seed gives the same page
 * and edits again.
 */
import { describe, expect, it } from 'vitest';
import { stripElementIdAttrs } from '#shared/page/editor-marks.ts';
import { readsAs } from './same-page.ts';
import { construct, type SourceDocument } from './source-document.ts';
import { beforeChange } from './source-text.ts';
import { pageText, writtenAnew } from './write-page.ts';

/** Numbers from 0 up to 1, the same for the same seed. */
function randomFrom(seed: number): () => number {
  let state = seed * 2654435761;
  return () => {
    // The sum may outgrow 32 bits; the bit operations of this step and the next call cut it back.
    state = Math.imul(state ^ (state >>> 15), 2246822519) + 0x9e3779b9;
    // The unsigned shift keeps the number from being negative, and dividing by 2 ** 32 keeps it
    // below 1, so pick() never reads past the end of its list.
    return ((state ^ (state >>> 13)) >>> 0) / 2 ** 32;
  };
}

/**
 * Holds one stream of random numbers that every method draws from, so the order of calls decides
 * the outcome. To repeat a page with its changes, make a new instance with the same seed and call
 * text() and change() in the same order.
 */
class RandomPage {
  private readonly random: () => number;

  constructor(seed: number) {
    this.random = randomFrom(seed);
  }

  pick<T>(from: readonly T[]): T {
    // A number of 0.6 and four entries give index 2. An empty list gives undefined in spite of the
    // type, so callers check for that first.
    return from[Math.floor(this.random() * from.length)]!;
  }

  /** Written by hand, with everything that people get away with. */
  text(): string {
    // The length is cut to a whole number, which gives two to six blocks: 2 + 0.9 * 5 is 6.5 and
    // makes six.
    const body = Array.from({ length: 2 + this.random() * 5 }, () => this.block(0)).join(
      this.pick(['', '\n', '\r\n  ']),
    );
    // These entries are plain strings, so all are built and draw their numbers before one is
    // picked. Adding an entry that draws changes what later calls get for every seed.
    return this.pick([
      `<!doctype html>\n<html lang="en">\n<head>\n<title>a &amp; b</title>\n</head>\n<body>\n${body}\n</body>\n</html>\n`,
      `<!-- note --><!DOCTYPE html><html><head><meta charset=utf-8></head><body class='x'>${body}</body></html>`,
      `<!doctype html><title>x</title>\n${body}`,
      `<!doctype html><html><head><title>x</title></head><body>${body}</body>\n</html>\n${this.pick([this.word(), `<!-- ${this.word()} -->`, this.block(0)])}`,
      `<html><head><BASE HREF="/">${this.word()}</head><body>${body}</body><body class="x">${this.word()}</body></html>`,
      `<html><body>${body}`,
      body,
      `\n  ${body}\n`,
    ]);
  }

  block(depth: number): string {
    // Beyond depth 3 only inline content goes in here, which thins the nesting out. Above that
    // both candidates are built and one is dropped.
    const inner = () =>
      depth > 3 ? this.inline(depth) : this.pick([this.inline(depth), this.block(depth + 1)]);
    const more = () => this.pick(['', this.space(), this.block(depth + 1), this.inline(depth)]);
    // The entries are functions, so that only the picked one runs. As strings they would all be
    // built, and each block would build further blocks without end.
    return this.pick([
      () => `<p${this.attributes()}>${this.inline(depth)}</p>`,
      () => `<P>${this.inline(depth)}`,
      () => `<div${this.attributes()}>${inner()}${more()}</div>`,
      () => `<section>\n  ${inner()}\n  ${more()}\n</section>`,
      () => `<ul><li>${inner()}</li>${this.space()}<li>${this.inline(depth)}<li>last</ul>`,
      () => `<table${this.attributes()}>${this.space()}<tr><td>${inner()}</td><td>2<tr><th>3</table>`,
      () =>
        `${this.word()}<table>${this.between()}<tr><td>${inner()}${this.between()}<tr><td>2</table>${more()}`,
      () => `<TABLE><tbody><tr>${this.between()}<td>1</td></tr>${this.between()}</tbody></TABLE>`,
      () => `<select>${this.word()}<option>1<option>2</select>`,
      () => `<pre>\n\n  ${this.word()}\n</pre>`,
      () => `<textarea>\n${this.word()}</textarea>`,
      () => `<p>before<div>${inner()}</div>after</p>`,
      () => `<!-- ${this.word()} -->`,
      () => `<script>if (1 < 2) x = "<p>" // ${this.word()}\n</script>`,
      () => `<style>p > b { color: red }</style>`,
      () => `<svg viewBox="0 0 1 1"><linearGradient id=g /><path d="M0 0"/><text>${this.word()}</text></svg>`,
      () => `<template><p>${this.word()}</p></template>`,
      () => `<b>${this.block(depth + 1)}`,
      () => `</section>${this.word()}`,
    ])();
  }

  inline(depth: number): string {
    return this.pick([
      () => this.word(),
      () => `${this.word()} <b>${this.word()}</b>${this.word()}`,
      () => `<a href="?a=1&b=2">${this.word()}</a>`,
      () => `<i>${this.word()}<b>${this.word()}</i>${this.word()}</b>`,
      () => `${this.word()}<br/>${this.word()}<img src=a.png alt='"'>`,
      () => (depth > 3 ? '' : `<span>${this.inline(depth + 1)}</span> ${this.inline(depth + 1)}`),
    ])();
  }

  word(): string {
    return this.pick([
      'word',
      'two words',
      'a &amp; b',
      'x&nbsp;y',
      'AT&T',
      '&copy; 2',
      '1 < 2',
      '\n',
      'línea',
      '&lt;p&gt;',
      '',
    ]);
  }

  /** What stands between the rows of a table, and before it on the screen. */
  between(): string {
    // By the parsing rules of HTML, words, a paragraph or a line break in this place move out in
    // front of the table, while comments and white space stay inside.
    return this.pick([
      '\n{% for one in all %}\n',
      '{% endfor %}',
      '&nbsp;',
      `<!-- ${this.word()} -->`,
      `<p>${this.word()}</p>`,
      '<br>',
      '</b>',
      this.space(),
    ]);
  }

  space(): string {
    return this.pick(['', ' ', '\n', '\r\n']);
  }

  attributes(): string {
    // One entry gives a fixed element id, so a page may hold the same id several times.
    return this.pick([
      '',
      ' class=a',
      ` title='it"s'`,
      ' data-x="1 &amp; 2" ',
      ' data-lumivex-ele-id="same"',
      ' hidden id=q',
      ' contenteditable',
    ]);
  }

  /** A change such as an edit makes it. */
  change(doc: Document): void {
    // Images, line breaks and rules are written without content, so words put into them would be
    // missing from any text. closest() also looks at the element itself.
    const all = [...doc.body.querySelectorAll('*')].filter((el) => !el.closest('svg, template, img, br, hr'));
    if (!all.length) return;
    const el = this.pick(all);
    // May be the same element as el; the move below is then skipped, since an element contains
    // itself.
    const other = this.pick(all);
    // What was left out above still gets changed, but only by a new class or by removal.
    const drawn = [...doc.body.querySelectorAll('svg, svg *, img, br, hr')].filter(
      (el) => !el.closest('template'),
    );
    // Some picks change nothing, for example when there is no class to remove. Rows, cells and
    // list items aren't moved, as they can't stand just anywhere.
    this.pick([
      () => drawn.length && this.pick(drawn).setAttribute('class', this.word()),
      () => drawn.length && this.pick(drawn).remove(),
      () => el.remove(),
      () => el.setAttribute('class', this.word()),
      () => el.removeAttribute('class'),
      () => el.after(this.word()),
      // A paragraph ends before a line.
      () => el.parentElement!.closest('p') || el.before(doc.createElement('hr')),
      () => el.append(doc.createElement('span')),
      () => el.prepend(this.word()),
      () => el.matches('tbody, tr, td, th, li') || el.contains(other) || other.after(el),
      () => (el.textContent = `${this.word()} new`),
      () => (el.innerHTML = this.inline(0)),
      () => {
        // Changes the text node in place, as typing does, whereas setting textContent puts a new
        // node there and drops the other children.
        if (el.firstChild instanceof Text) el.firstChild.data = `typed ${this.word()}`;
      },
    ])();
  }
}

/** What a parser makes of the text. White space between the blocks of the body says nothing. */
function readAgain(text: string): string {
  const doc = new DOMParser().parseFromString(stripElementIdAttrs(text), 'text/html');
  // Goes through a copy of the list, because childNodes shrinks while nodes are removed. The
  // pattern names the white space of HTML, so a no-break space counts as content.
  for (const node of [...doc.body.childNodes])
    if (node instanceof Text && !/[^ \t\r\n\f]/.test(node.data)) node.remove();
  for (const el of doc.querySelectorAll('[contenteditable]')) el.removeAttribute('contenteditable');
  return writtenAnew({ doc, healedCount: 0, isFullDocument: true });
}

describe('a page copy', () => {
  it('is written as text that reads as the copy, whatever the page and its changes', () => {
    for (let seed = 1; seed <= 500; seed++) {
      const page = new RandomPage(seed);
      const text = page.text();
      const copy: SourceDocument = construct(text);
      // Without a change the text comes back to the letter, whatever mistakes it holds.
      expect(pageText(copy), `seed ${seed}`).toBe(text);
      beforeChange(copy.doc);
      // The changes pile up in one copy and the text is asked for after each, so a later text
      // builds on a copy that was written before.
      for (let change = 0; change < 3; change++) {
        page.change(copy.doc);
        const written = pageText(copy);
        // No markup of one's own gives a paragraph in a paragraph, as a parser makes it of one between a table's rows.
        if (!readsAs(written, copy.doc))
          expect(readAgain(written), `seed ${seed}, change ${change}\n${text}\n---\n${written}\n---`).toBe(
            readAgain(writtenAnew(copy)),
          );
        // Reading the written text and writing it again must alter nothing, or a file would drift
        // each time it is opened.
        expect(pageText(construct(written))).toBe(written);
      }
    }
  });

  it('is written as the same text, however often it was written while hundreds of its rows changed', () => {
    for (let seed = 1; seed <= 40; seed++) {
      // Each copy gets its own generator with the same seed. With a shared one the second copy
      // would get other rows and other changes.
      const [asked, unasked] = [seed, seed].map((one) => {
        const page = new RandomPage(one);
        const rows = Array.from(
          { length: 130 },
          () => `<tr><td>${page.word()}<b>b</b><td class=a>${page.word()}</tr>`,
        );
        const copy = construct(`<!doctype html><title>x</title><body><table><tbody>${rows.join('\n')}</table>`);
        beforeChange(copy.doc);
        for (const el of copy.doc.querySelectorAll('td:first-child')) el.setAttribute('title', 'y');
        expect(pageText(copy)).toContain('title="y"');
        // The second cells weren't touched, so their class stays without quotes, as the author
        // wrote it.
        expect(pageText(copy)).toContain('<td class=a');
        return { page, copy };
      });
      const texts = [asked!, unasked!].map(({ page, copy }) => {
        for (let change = 0; change < 60; change++) {
          page.change(copy.doc);
          // Only the first copy is written after each change; the second is written once, after
          // all sixty.
          if (copy === asked!.copy) pageText(copy);
        }
        return stripElementIdAttrs(pageText(copy));
      });
      expect(texts[0], `seed ${seed}`).toBe(texts[1]);
    }
  });

  it('differs from its file by the typed word and by ids alone, wherever somebody types', () => {
    let typed = 0;
    for (let seed = 1; seed <= 300; seed++) {
      const text = new RandomPage(seed).text();
      const count = wordsOf(construct(text).doc).length;
      // Tries every third text and shifts the start by the seed: seed 5 takes texts 2, 5, 8 and so
      // on.
      for (let nth = seed % 3; nth < count; nth += 3) {
        // A fresh copy for each place, so that the text differs from its file by one typed word.
        const copy = construct(text);
        beforeChange(copy.doc);
        const node = wordsOf(copy.doc)[nth]!;
        const letters = [...node.data.matchAll(/[\p{L}\d]/gu)];
        // Types right behind some letter or digit. For seed 5 and text 2, "two words" has eight
        // letters, 37 % 8 is 5, and the result is "two worTYPEDds". A text with neither letter nor
        // digit would fail here.
        const at = letters[(seed * 7 + nth) % letters.length]!.index + 1;
        node.data = `${node.data.slice(0, at)}TYPED${node.data.slice(at)}`;
        typed++;
        expect(bare(pageText(copy)).replace('TYPED', ''), `seed ${seed}, text ${nth}\n${text}`).toBe(
          bare(text),
        );
      }
    }
    // Guards against passing without a test, should the pages hold hardly any text to type in.
    expect(typed).toBeGreaterThan(300);
  });
});

/** The texts in which somebody can type. */
function wordsOf(doc: Document): Text[] {
  const walker = doc.createTreeWalker(doc.body, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  // trim() also removes no-break spaces, so a text of nothing else isn't counted.
  return texts.filter(
    (text) => text.data.trim() && !text.parentElement!.closest('script, style, textarea, svg'),
  );
}

/** Without ids, and without what opens an element for typing, which no page keeps. */
function bare(text: string): string {
  // The second part drops a space between a closing quote and the end of the tag, so that
  // class="a" > and class="a"> compare as equal.
  return stripElementIdAttrs(text).replace(/ contenteditable|(?<=") (?=>)/g, '');
}
