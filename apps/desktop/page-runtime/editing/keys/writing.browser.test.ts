/*
 * Plays key presses, shortcuts and toolbar commands against editable pages in a real browser and
 * compares the markup that results. A ^ in the markup is the caret, and two of them are the ends
 * of a selection; openPage takes this notation and shown() gives it back. The large table also
 * runs the undo history back to its start and forward again. Tests of slides and free pages open
 * an empty page, close its text session and only then write their own body. Body, selection and
 * undo history are shared, so each test begins with an openPage of its own.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { highlightCommented } from '../../core/comments/comment-marks.ts';
import { setDocShellOn } from '../../core/frame/frame-state.ts';
import { performRedo, performUndo, undoManager } from '../../core/history/undo-history.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage } from '../written-page.ts';

/**
 * Some cases set the caret by replacing the first 'a<' with 'a^<', which hits the first cell
 * because nothing earlier in the string matches. Another test empties both cells with a pattern
 * for a single a or b between two tags, so the cells have to stay that short.
 */
const TABLE = '<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table>';
/**
 * The only capital H is the word itself, so replacing 'H' with '^H' or 'x^' marks the text and not
 * the markup. It is used for the start and for the expected end, so it has to be spelled the way
 * the browser writes it out.
 */
const HEADER = '<header data-lx-doc-header=""><p>H</p></header>';
/**
 * Cases with the caret in the footer replace the capital F, which occurs once: 'Fx^' means that x
 * was typed behind it. Where the caret is in the text instead, the same string stands in start and
 * end, so a key that reaches into the footer fails the comparison.
 */
const FOOTER = '<footer data-lx-doc-footer=""><p>F</p></footer>';
/**
 * Has no words and can't be edited, so there is no line in it for a caret. The cases put it first,
 * last and between lines, where Ctrl+A has to take it along and Delete has to treat it as one
 * thing.
 */
const PICTURE = '<figure data-lx-object="image" contenteditable="false"><img alt=""></figure>';

/** A document, the keys, and the document afterwards. Undoing everything gives the first one back. */
const CASES: [start: string, keys: string, end: string][] = [
  ['<p>one^ <b>two</b></p>', 'x{Enter}y', '<p>onex</p><p>y^ <b>two</b></p>'],
  ['<p><b>one^</b> two</p>', '{Enter}y', '<p><b>one</b></p><p>y^ two</p>'],
  ['<h1>one^</h1>', '{Enter}y', '<h1>one</h1><p>y^</p>'],
  ['<h1>on^e</h1>', '{Enter}y', '<h1>on</h1><h1>y^e</h1>'],
  [
    '<h1>one^</h1><p data-lx-placeholder="W"><br></p>',
    '{Enter}y',
    '<h1>one</h1><p data-lx-placeholder="W">y^</p>',
  ],
  ['<p data-lx-placeholder="W">one^</p>', '{Enter}y', '<p data-lx-placeholder="W">one</p><p>y^</p>'],

  [
    '<h1>a<span contenteditable="false">x</span>^b</h1>',
    '{Enter}y{Backspace}{Backspace}{ArrowLeft}{Enter}z',
    '<h1>a</h1><h1>z^<span contenteditable="false">x</span>b</h1>',
  ],

  [
    '<h1><span contenteditable="false">x</span>a^b^c</h1>',
    '{Enter}',
    '<h1><span contenteditable="false">x</span>a</h1><h1>^c</h1>',
  ],

  ['<p>-^</p>', ' x', '<ul><li>x^</li></ul>'],
  ['<p>1.^</p>', ' x{Enter}y', '<ol><li>x</li><li>y^</li></ol>'],
  ['<p>[x]^</p>', ' x{Enter}y', '<ul data-lx-list="check"><li data-lx-checked="">x</li><li>y^</li></ul>'],
  ['<p>###^</p>', ' x', '<h3>x^</h3>'],
  ['<p>>^</p>', ' x{Enter}{Enter}y', '<blockquote>x</blockquote><p>y^</p>'],
  ['<p>##a^</p>', ' x', '<p>##a x^</p>'],
  ['<p>-^ b</p>', ' x', '<p>- x^ b</p>'],
  ['<h2>-^</h2>', ' x', '<h2>- x^</h2>'],

  ['<h1>one</h1><p>^two <i>x</i></p>', '{Backspace}', '<h1>one^two <em>x</em></h1>'],
  ['<p>one</p><h1>^two <i>x</i></h1>', '{Backspace}', '<p>one^two <em>x</em></p>'],
  ['<p><br></p><h1>^two</h1>', '{Backspace}', '<h1>^two</h1>'],
  ['<p>one^</p><h2>two</h2>', '{Delete}', '<p>one^two</p>'],
  // Two translated lines that become one: no translation says what both do.
  [
    '<p data-lx-pair="a" data-lx-pair-lang="en">one</p><p data-lx-pair="b" data-lx-pair-lang="en">^two</p>',
    '{Backspace}',
    '<p>one^two</p>',
  ],
  ['<p>a</p><p>^b <a href="#c">c^</a></p>', '{Backspace}d{Enter}e', '<p>a</p><p>d</p><p>e^</p>'],
  ['<ul><li>^<a href="#c">c^</a></li><li>a</li></ul>', '{Delete}d', '<ul><li>d^</li><li>a</li></ul>'],
  ['<p><img alt="a"></p><p>^b</p>', '{Backspace}', '<p><img alt="a">^b</p>'],
  ['<p>one^&nbsp;</p><p>two</p>', '{Delete}', '<p>one^</p><p>two</p>'],
  ['<ul><li>a</li><li>^b</li></ul>', ' {Backspace}', '<ul><li>a</li><li>^b</li></ul>'],
  ['<p>a</p><p><br>^b</p>', '{Backspace}', '<p>a</p><p>^b</p>'],
  [
    '<ul><li>👩‍^👩‍👧<ol><li>a<ul><li>b</li></ul></li><li>c</li></ol></li></ul>',
    '{Delete}',
    '<ul><li>👩‍👩‍👧^a<ol><li>b</li><li>c</li></ol></li></ul>',
  ],
  ['<ul><li>a^</li><li>b<ol><li>c</li></ol></li></ul>', '{Delete}', '<ul><li>a^b<ol><li>c</li></ol></li></ul>'],
  [
    '<div data-lx-doc-columns="2"><p>a</p><p>b^</p></div><p>c</p>',
    '{Delete}',
    '<div data-lx-doc-columns="2"><p>a</p><p>b^c</p></div>',
  ],
  [
    '<p>a</p><div data-lx-doc-columns="2"><p>^b</p><p>c</p></div>',
    '{Backspace}',
    '<p>a^b</p><div data-lx-doc-columns="2"><p>c</p></div>',
  ],
  // Lists of Word files stand right in the one above.
  [
    '<ol><li>a</li><ol><li>^b</li><li>c</li></ol><li>d</li></ol>',
    '{Shift>}{Tab}{/Shift}',
    '<ol><li>a</li><li>^b<ol><li>c</li></ol></li><li>d</li></ol>',
  ],
  [
    '<ol><li>a</li><ol><li>b</li></ol><li>^c</li></ol>',
    '{Tab}',
    '<ol><li>a</li><ol><li>b</li><li>^c</li></ol></ol>',
  ],
  [
    '<ol><li>a</li><ol><li>b^</li></ol><li>c</li></ol>',
    '{Enter}{Enter}x',
    '<ol><li>a</li><ol><li>b</li></ol><li>x^</li><li>c</li></ol>',
  ],
  ['<h1>a^</h1><ul><li>b<ol><li>c</li></ol></li></ul>', '{Delete}', '<h1>a^b</h1><ul><li>c</li></ul>'],
  ['<ul><li>a<ol><li>b^</li></ol></li></ul><h2>c</h2>', '{Delete}', '<ul><li>a<ol><li>b^c</li></ol></li></ul>'],
  ['<p>a^</p>', '{Backspace}{Backspace}{Backspace}x', '<p>x^</p>'],
  ['<p>one</p><hr><p>^two</p>', '{Backspace}', '<p>one</p><p>^two</p>'],
  [
    '<p><i class="icon"></i>a <u>^b</u></p><p><s>c^</s>d <span class="dot"></span></p>',
    '{Delete}',
    '<p><i class="icon"></i>a ^d <span class="dot"></span></p>',
  ],
  [
    '<table><tbody><tr><td>a</td><td>^b</td></tr></tbody></table>',
    '{Backspace}',
    '<table><tbody><tr><td>a</td><td>^b</td></tr></tbody></table>',
  ],

  ['<p>on^e</p><p>x</p><h1>t^wo <i>x</i></h1>', 'y', '<p>ony^wo <em>x</em></p>'],
  [
    '<p>on^e</p><p>t^wo</p>',
    '{Alt>}/{/Alt}{Alt>}b{/Alt}{Control>}e{/Control}{Escape}',
    '<p>on^e</p><p>t^wo</p>',
  ],
  [
    '<p>o^n</p><ul><li>a</li><li>b^c</li><li>d</li></ul><p>z</p>',
    '{Delete}',
    '<p>o^c</p><ul><li>d</li></ul><p>z</p>',
  ],
  [
    '<p>o^n</p><table><tbody><tr><td>a</td><td>b^c</td></tr></tbody></table>',
    '{Delete}',
    '<p>o^</p><table><tbody><tr><td><br></td><td>c</td></tr></tbody></table>',
  ],

  [
    '<table><tbody><tr><td><b>a^b</b><ul><li>c</li></ul></td><td>d^e</td></tr></tbody></table>',
    '{Delete}',
    '<table><tbody><tr><td><b>a^</b><ul><li><br></li></ul></td><td>e</td></tr></tbody></table>',
  ],
  [
    '<table><tbody><tr><td><p>a^b</p>c^d</td></tr></tbody></table>',
    '{Delete}',
    '<table><tbody><tr><td><p>a^</p>d</td></tr></tbody></table>',
  ],
  [
    '<ul><li>a^b<ol><li>c^d</li><li>e</li></ol></li></ul>',
    '{Delete}',
    '<ul><li>a^d<ol><li>e</li></ol></li></ul>',
  ],

  [
    '<ul><li>^a<details open=""><summary>b</summary></details></li></ul>',
    '{Backspace}',
    '<p>^a</p><details open=""><summary>b</summary></details>',
  ],
  ['<ul><li>a</li><li>b^</li></ul>', '{Tab}', '<ul><li>a<ul><li>b^</li></ul></li></ul>'],
  [
    '<ul><li>a<ul><li>b^</li><li>c</li></ul></li></ul>',
    '{Shift>}{Tab}{/Shift}',
    '<ul><li>a</li><li>b^<ul><li>c</li></ul></li></ul>',
  ],
  [
    '<ol><li>a</li><li>^b</li><li>c</li></ol>',
    '{Backspace}',
    '<ol><li>a</li></ol><p>^b</p><ol start="2"><li>c</li></ol>',
  ],
  ['<ul><li>a</li><li>b^</li></ul>', '{Enter}{Enter}x', '<ul><li>a</li><li>b</li></ul><p>x^</p>'],
  [
    '<table><tbody><tr><td>a^</td><td>b</td></tr></tbody></table>',
    '{Tab}x{Tab}y',
    '<table><tbody><tr><td>a</td><td>x</td></tr><tr><td>y^</td><td><br></td></tr></tbody></table>',
  ],

  ['<ol><li>a</li><li>^b</li><li>c</li></ol>', '{Backspace}{Backspace}', '<ol><li>a^b</li><li>c</li></ol>'],
  [
    '<ol><li>a</li><li>^b<ul><li>c</li></ul></li><li>d</li></ol>',
    '{Backspace}{Backspace}',
    '<ol><li>a^b<ul><li>c</li></ul></li><li>d</li></ol>',
  ],
  ['<ul><li>a</li></ul><p>-^</p>', ' b', '<ul><li>a</li><li>b^</li></ul>'],
  ['<ul><li>a</li><li>^b</li><li>c^</li></ul>', '{Tab}', '<ul><li>a<ul><li>^b</li><li>c^</li></ul></li></ul>'],
  // Rows below a chosen one stay below it.
  [
    '<ul><li>a</li><li>^b<ul><li>c</li><li>d</li></ul></li><li>e^</li></ul>',
    '{Tab}',
    '<ul><li>a<ul><li>^b<ul><li>c</li><li>d</li></ul></li><li>e^</li></ul></li></ul>',
  ],
  [
    '<ul><li>a<ul><li>^b<ul><li>c</li><li>d^</li></ul></li></ul></li></ul>',
    '{Shift>}{Tab}{/Shift}',
    '<ul><li>a</li><li>^b<ul><li>c</li><li>d^</li></ul></li></ul>',
  ],
  [
    '<ul><li>^a<ul><li>b</li><li>c^</li></ul></li></ul>',
    '{Shift>}{Tab}{/Shift}',
    '<ul><li>^a</li><li>b</li><li>c^</li></ul>',
  ],
  [
    '<ul data-lx-list="check"><li>a<ul data-lx-list="check"><li>b^</li><li>c</li></ul></li></ul>',
    '{Shift>}{Tab}{/Shift}',
    '<ul data-lx-list="check"><li>a</li><li>b^<ul data-lx-list="check"><li>c</li></ul></li></ul>',
  ],
  ['<p>a</p><p>^b</p>', '{Tab}{Backspace}', '<p>a</p><p>^b</p>'],
  ['<h2>a</h2><p>^b</p>', '{Control>}{Backspace}{/Control}', '<h2>a^b</h2>'],
  [
    '<p>a</p><figure contenteditable="false">x</figure><p>^b</p>',
    '{Backspace}{Backspace}',
    '<p>a</p><p>^b</p>',
  ],
  ['<p>a^</p><div data-lx-object="chart">x</div><p>b</p>', '{Delete}{Delete}', '<p>a^</p><p>b</p>'],
  ['<pre><code>a</code></pre><p>^<br></p>', '{Backspace}b', '<pre><code>ab^</code></pre>'],
  [
    '<table><tbody><tr><td>a</td><td>^b</td><td>c</td></tr><tr><td>d</td><td>e</td><td>f</td></tr></tbody></table><p>g</p>',
    '{ArrowDown}x{ArrowDown}y',
    '<table><tbody><tr><td>a</td><td>b</td><td>c</td></tr><tr><td>d</td><td>xe</td><td>f</td></tr></tbody></table><p>y^g</p>',
  ],
  [
    '<table><tbody><tr><td>a</td><td>b</td><td>c</td></tr><tr><td>d</td><td>^e<br>e</td><td>f</td></tr></tbody></table>',
    '{ArrowDown}x{ArrowUp}{ArrowUp}y{ArrowUp}z',
    '<table><tbody><tr><td>a</td><td>byz^</td><td>c</td></tr><tr><td>d</td><td>e<br>xe</td><td>f</td></tr></tbody></table>',
  ],

  // Beside a table the browser shows a caret where no line is.
  [
    '<p>o</p><table><tbody><tr><td>a^</td></tr></tbody></table><p><br></p><p>c</p>',
    '{ArrowRight}x{ArrowRight}{ArrowLeft}{ArrowLeft}{ArrowLeft}y',
    '<p>o</p><table><tbody><tr><td>ay^</td></tr></tbody></table><p>x</p><p>c</p>',
  ],
  [
    '<p>o</p><table><tbody><tr><td>^a</td></tr></tbody></table>',
    '{ArrowLeft}x{ArrowRight}y{ArrowRight}{ArrowRight}z',
    '<p>ox</p><table><tbody><tr><td>ya</td></tr></tbody></table><p>z^</p>',
  ],
  [
    '<table><tbody><tr><td>a</td></tr></tbody></table>^<table><tbody><tr><td>b</td></tr></tbody></table>',
    'x{Enter}y',
    '<table><tbody><tr><td>a</td></tr></tbody></table><p>x</p><p>y^</p><table><tbody><tr><td>b</td></tr></tbody></table>',
  ],

  ['<p>^one^ two</p>', '{Control>}b{/Control}', '<p><strong>^one^</strong> two</p>'],
  ['<p>one^</p>', '{Control>}b{/Control}x{Control>}b{/Control}y', '<p>one<strong>x</strong>y^</p>'],

  ['<p data-lx-style="title">one^</p>', '{Enter}y', '<p data-lx-style="title">one</p><p>y^</p>'],
  // Also a quote of several lines ends at an empty one.
  ['<blockquote><p>a^</p></blockquote>', '{Enter}{Enter}y', '<blockquote><p>a</p></blockquote><p>y^</p>'],
  ['<blockquote><p>^a</p><p>b</p></blockquote>', '{Backspace}', '<p>^a</p><blockquote><p>b</p></blockquote>'],
  // Words and code stay apart.
  ['<p>a</p><pre><code>^b\nc</code></pre>', '{Backspace}', '<p>a</p><pre><code>^b\nc</code></pre>'],
  ['<pre><code>b^</code></pre><p>a</p>', '{Delete}', '<pre><code>b^</code></pre><p>a</p>'],
  ['<p>a</p><pre><code>b^</code></pre>', '{Backspace}{Backspace}x', '<p>a</p><p>x^</p>'],
  ['<pre><code>a^\nb</code></pre>', '{ArrowUp}x', '<p>x^</p><pre><code>a\nb</code></pre>'],
  ['<pre><code>a\nb^</code></pre>', '{ArrowDown}x', '<pre><code>a\nb</code></pre><p>x^</p>'],
  ['<pre><code>a\n^b</code></pre>', '{ArrowUp}x', '<pre><code>x^a\nb</code></pre>'],
  [
    '<pre style="white-space: pre-wrap; width: 4ch">^aaaa bbbb</pre>',
    '{ArrowDown}x',
    '<pre style="white-space: pre-wrap; width: 4ch">aaaa x^bbbb</pre>',
  ],
  [
    '<pre style="white-space: pre-wrap; width: 4ch">aaaa ^bbbb</pre>',
    '{ArrowUp}x',
    '<pre style="white-space: pre-wrap; width: 4ch">x^aaaa bbbb</pre>',
  ],
  [
    '<p>a</p><pre><code>^b</code></pre>',
    '{Control>}{Backspace}{/Control}',
    '<p>a</p><pre><code>^b</code></pre>',
  ],
  ['<pre><code>b^</code></pre><p>a</p>', '{Backspace}{Delete}x', '<pre>x^</pre><p>a</p>'],
  ['<pre><code>a^b^c</code></pre>', '{Delete}x', '<pre><code>ax^c</code></pre>'],
  ['<pre><code>a^b</code></pre><p>^c</p>', '{Delete}x', '<pre><code>ax^</code></pre><p>c</p>'],
  ['<pre><code>a^b</code></pre><hr><p>c^d</p>', '{Delete}x', '<pre><code>ax^d</code></pre>'],
  ['<p>a^b</p><pre><code>c^d</code></pre>', '{Delete}x', '<p>ax^<code>d</code></p>'],
  // What begins like a list may stand beside a picture.
  ['<p><img alt="a">-^</p>', ' x', '<p><img alt="a">- x^</p>'],
  // Rows below a row keep their ticks.
  [
    '<ul data-lx-list="check"><li data-lx-checked="" data-lx-task="t">a^b<ul data-lx-list="check"><li data-lx-checked="">c</li></ul></li></ul>',
    '{Enter}',
    '<ul data-lx-list="check"><li data-lx-checked="" data-lx-task="t">a</li><li>^b<ul data-lx-list="check"><li data-lx-checked="">c</li></ul></li></ul>',
  ],
  // Of a line that is pushed down, links and comments follow the words.
  [
    '<h2 id="in">^a<span contenteditable="false">x</span></h2>',
    '{Enter}',
    '<h2><br></h2><h2 id="in">^a<span contenteditable="false">x</span></h2>',
  ],

  // A table that is selected along with all else goes; one that the selection only touches stays.
  [`${TABLE}<p>c^</p>`, '{Control>}a{/Control}{Delete}x', '<p>x^</p>'],
  [`<p>c^</p><hr>${TABLE}`, '{Control>}a{/Control}x', '<p>x^</p>'],
  [`${TABLE}<p>c^</p>${TABLE}`, '{Control>}a{/Control}{Backspace}x', '<p>x^</p>'],
  [
    '<p>^c</p><table><tbody><tr><td>^</td><td></td></tr></tbody></table>',
    '{Delete}x',
    '<p>x^</p><table><tbody><tr><td></td><td></td></tr></tbody></table>',
  ],
  [
    '<table><tbody><tr><td>a^<span contenteditable="false">x</span></td><td>b^c</td></tr></tbody></table>',
    '{Delete}',
    '<table><tbody><tr><td>a^</td><td>c</td></tr></tbody></table>',
  ],

  // Headers and footers are no part of the text.
  [`${HEADER}<p>a^</p><p>b</p>${FOOTER}`, '{Control>}a{/Control}x', `${HEADER}<p>x^</p>${FOOTER}`],
  [`${HEADER}<p>a^</p><p>b</p>${FOOTER}`, '{Control>}{End}{/Control}x', `${HEADER}<p>a</p><p>bx^</p>${FOOTER}`],
  [
    `${HEADER}<p>a</p><p>b^</p>${FOOTER}`,
    '{Control>}{Home}{/Control}x',
    `${HEADER}<p>x^a</p><p>b</p>${FOOTER}`,
  ],
  [`<p>^a</p><p>b</p>${FOOTER}`, '{Control>}{Shift>}{End}{/Shift}{/Control}{Delete}x', `<p>x^</p>${FOOTER}`],
  [
    `<p>a</p>${FOOTER.replace('F', '^F')}`,
    '{Control>}{End}{/Control}x',
    `<p>a</p>${FOOTER.replace('F', 'Fx^')}`,
  ],
  [
    `<p>a</p><section data-lx-footnotes=""><p data-lx-fn-note="n">N^</p></section>${FOOTER}`,
    '{Control>}{End}{/Control}x',
    `<p>ax^</p><section data-lx-footnotes=""><p data-lx-fn-note="n">N</p></section>${FOOTER}`,
  ],
  [`<p>a</p><p>b^</p>${FOOTER}`, '{ArrowDown}{ArrowRight}{ArrowDown}x', `<p>a</p><p>bx^</p>${FOOTER}`],
  [`${HEADER}<p>^a</p><p>b</p>`, '{ArrowUp}{ArrowLeft}x', `${HEADER}<p>x^a</p><p>b</p>`],
  [`<p>a^</p><p>b</p>${FOOTER}`, '{ArrowDown}{ArrowUp}x', `<p>ax^</p><p>b</p>${FOOTER}`],
  [`${HEADER}<p>^a</p><p>b</p>${FOOTER}`, '{ArrowDown}x', `${HEADER}<p>a</p><p>x^b</p>${FOOTER}`],
  [`${HEADER}<p>^a</p>${FOOTER}`, '{Backspace}{Backspace}', `${HEADER}<p>^a</p>${FOOTER}`],
  [`${HEADER}<p>a^</p>${FOOTER}`, '{Delete}{Delete}', `${HEADER}<p>a^</p>${FOOTER}`],
  [`<p>a</p>${FOOTER.replace('F', '^F')}`, '{Backspace}', `<p>a</p>${FOOTER.replace('F', '^F')}`],
  [`${HEADER.replace('H', '^H')}<p>^a</p>`, 'x', `${HEADER.replace('H', 'x^')}<p>a</p>`],
  [`<p>^<br></p>${FOOTER}`, '{Control>}a{/Control}{Delete}x', `<p>x^</p>${FOOTER}`],
  [`<p>a^</p><hr>${FOOTER}`, '{Control>}a{/Control}{Delete}x', `<p>x^</p>${FOOTER}`],
  [
    '<header data-lx-doc-header=""><ul><li>^a</li></ul></header><p>b</p>',
    '{Backspace}',
    '<header data-lx-doc-header=""><p>^a</p></header><p>b</p>',
  ],
  // The browser would choose nothing where a picture comes first.
  [`${PICTURE}<p>a^</p>`, '{Control>}a{/Control}{Delete}x', '<p>x^</p>'],
  [`<p>a^</p>${PICTURE}${FOOTER}`, '{Control>}a{/Control}x', `<p>x^</p>${FOOTER}`],
  // A key that is held deletes the picture, and no words beside it.
  [`<p>a^</p>${PICTURE}<p>bcd</p>`, '{Delete}{Delete>5/}{Delete}', '<p>a^bcd</p>'],
  // The end of the text is one for every key, whatever stands there.
  [`<p>ab^</p>${FOOTER.replace('F', '^F')}`, '{Backspace}x', `<p>abx^</p>${FOOTER}`],
  [`<p>^<br></p><footer data-lx-doc-footer=""><p>^F</p></footer>`, '{Delete}x', `<p>x^</p>${FOOTER}`],
  [
    `<blockquote><p>a</p><p>b^</p></blockquote>${FOOTER}`,
    '{Delete}x',
    `<blockquote><p>a</p><p>bx^</p></blockquote>${FOOTER}`,
  ],
  [`${HEADER}<div><p>^a</p></div>`, '{Backspace}x', `${HEADER}<div><p>x^a</p></div>`],
  ['<blockquote><p>a^</p></blockquote><p>b</p>', '{Delete}', '<blockquote><p>a^b</p></blockquote>'],
  // A quote, a list or a section in columns isn't taken whole by the key that joins its lines with those beside it.
  [
    '<blockquote><p>a</p><p>bc</p></blockquote><p>^<br></p>',
    '{Backspace}{Backspace}',
    '<blockquote><p>a</p><p>b^</p></blockquote>',
  ],
  [
    '<p>a^</p><div data-lx-doc-columns="2"><p>b</p><p>c</p></div>',
    '{Delete}{Delete}',
    '<p>a^</p><div data-lx-doc-columns="2"><p>c</p></div>',
  ],
  ['<blockquote><p><br></p></blockquote><p>^a</p>', '{Backspace}', '<p>^a</p>'],
  ['<div><p>a</p><p>b</p></div><p>^<br></p>', '{Backspace}x', '<div><p>a</p><p>bx^</p></div>'],
  [
    '<ul><li>a</li><li><p>b</p><p>cd</p></li></ul><p>^<br></p>',
    '{Backspace}{Backspace}',
    '<ul><li>a</li><li><p>b</p><p>c^</p></li></ul>',
  ],
  [
    '<blockquote><p>a^</p><p>b</p></blockquote><p>c</p>',
    '{Control>}a{/Control}{Delete}x',
    '<blockquote><p>x^</p></blockquote>',
  ],
  [`${TABLE.replace('a<', 'a^<')}<ul><li>c</li></ul>`, '{ArrowDown}x', `${TABLE}<ul><li>x^c</li></ul>`],
  // Three clicks on a line reach to what is below it.
  ['<p>^a</p>^<hr><p>b</p>', 'x', '<p>x^</p><hr><p>b</p>'],
  [`<p>^a</p>^${TABLE}`, '{Enter}x', `<p><br></p><p>x^</p>${TABLE}`],
  ['<p>^a</p><pre><code>^b</code></pre>', '{Delete}x', '<p>x^</p><pre><code>b</code></pre>'],
  ['<p>a^</p><p>^b</p>', '{Delete}', '<p>a^b</p>'],
  // A key that is held down stops at what isn't text.
  ['<p>ab</p><form><p>f</p></form><p>^c</p>', '{Backspace>4/}', '<p>ab</p><form><p>f</p></form><p>^c</p>'],
  ['<p>one <b>two</b>^</p>', ' x', '<p>one <b>two x^</b></p>'],

  // Behind words, Tab parts them from the next ones; elsewhere it moves the line.
  ['<p>Amount:^</p>', '{Tab}1', '<p>Amount: 1^</p>'],
  ['<p>a^b</p>', '{Tab}{Shift>}{Tab}{/Shift}', '<p>a ^b</p>'],
  ['<ul><li>a</li><li>b^</li></ul>', '{Tab}', '<ul><li>a<ul><li>b^</li></ul></li></ul>'],

  // An empty line that is selected goes, and the next one stays what it is.
  ['<p>^<br></p><h2>a</h2>', '{Shift>}{ArrowDown}{/Shift}{Delete}', '<h2>^a</h2>'],
  ['<p>a</p><p>^<br></p><p>b</p>', '{Shift>}{ArrowRight}{/Shift}{Backspace}', '<p>a</p><p>^b</p>'],
  ['<p>^<br></p><p><br></p><h2>^a</h2>', '{Delete}', '<h2>^a</h2>'],
  [
    '<ul><li>a</li><li>^<br></li><li>b</li></ul>',
    '{Shift>}{ArrowDown}{/Shift}{Delete}',
    '<ul><li>a</li><li>^b</li></ul>',
  ],
  [`<p>^<br></p>^${TABLE}`, '{Delete}', TABLE.replace('a<', '^a<')],
  ['<p>^<br></p><h2>^a</h2>', 'x', '<p>x^</p><h2>a</h2>'],

  [
    '<ul><li>^a</li><li>b^<ul><li>c</li></ul></li></ul>',
    '{Delete}',
    '<ul><li>^<br><ul><li>c</li></ul></li></ul>',
  ],

  // So does a line whose words are all selected, and a part of the next one.
  ['<h2>^a</h2><p>b^c</p>', '{Delete}x', '<p>x^c</p>'],
  ['<h2>^a</h2><p>b^</p>', '{Delete}x', '<h2>x^</h2>'],

  // Of a list within a list, no row stays that has nothing in it.
  [
    '<p>o^ne</p><ul><li>a<ul><li>b</li><li>c^d</li></ul></li><li>e</li></ul>',
    '{Backspace}',
    '<p>o^d</p><ul><li>e</li></ul>',
  ],
  ['<p>o^ne</p><ul><li>a<ul><li>b</li><li>c^d</li></ul></li></ul>', '{Enter}', '<p>o</p><p>^d</p>'],
  ['<p>o^ne</p><ul><li><br></li><li>b^c</li></ul>', '{Backspace}', '<p>o^c</p>'],
];

// Every row becomes a test of its own, so one that fails doesn't keep the next from running. In
// the first row x goes behind one, Enter moves what follows the caret into a new line, and y is
// typed at that line's start. With two marks, as in 'on^e' to 't^wo', the key y replaces all
// between them and leaves 'ony^wo'.
for (const [start, keys, end] of CASES) {
  // Start and keys make up the name, so a failed run names its row; the expected end shows in the
  // comparison.
  test(`${start} ${keys}`, async () => {
    const page = openPage(start);
    // Read from the live page and not taken from start, which still has its ^ marks. It has to be
    // read before the first key, as the undo check below compares with it.
    const first = page.tab.innerHTML;
    // A key in braces is pressed and released; with > it stays down until its /, which is how
    // Shift and Tab come together. A number behind > repeats the key while it is held: Delete,
    // Delete held for five and Delete again are 1 + 5 + 1 = 7 key downs, after which the picture
    // is gone, the lines are joined and bcd still has all its letters.
    await userEvent.keyboard(keys);
    // The mark in the expected end makes this a check of the caret as well. It has to come before
    // the session is closed, while there is still a caret to show.
    expect(page.shown()).toBe(end);
    // Closed before the last state is read, so that whatever the end of a session changes in the
    // page is part of that state. Redo is measured against it further down.
    stopTextEditing();
    const last = page.tab.innerHTML;
    // The number of steps is left open; only where they lead is checked. The loop ends because
    // performUndo shortens the stack, and it needs a history that starts with this page, since a
    // step from an earlier one would be undone here as well.
    while (undoManager.undoStack.length) performUndo();
    // Compares plain innerHTML, which has no caret marks: undo must bring back the page, while the
    // place of the caret is not part of this check. Ids are left out on both sides, so elements
    // may have got one along the way.
    expect(withoutIds(page.tab.innerHTML)).toBe(withoutIds(first));
    // The undo loop has filled the redo stack. Going forward over all of it must end where the
    // keys had ended, so a change that bypassed the history shows in one of the two comparisons.
    while (undoManager.redoStack.length) performRedo();
    expect(withoutIds(page.tab.innerHTML)).toBe(withoutIds(last));
  });
}

// A marker and its space turn the empty line into a list or a heading, and the marker's own
// letters go. One Ctrl+Z takes back that change alone: '1. ' stands there as it was typed, and
// Reminder makes it '1. Reminder' without becoming a list again.
test.each([
  ['1.', '<ol><li>^<br></li></ol>', '<p>1. Reminder^</p>'],
  ['##', '<h2>^<br></h2>', '<p>## Reminder^</p>'],
])('who takes back what a marker made goes on behind its space: %s', async (marker, made, kept) => {
  const page = openPage('<p>^<br></p>');
  await userEvent.keyboard(`${marker} `);
  // Checked in between because the final text would look the same if the marker had made nothing
  // and the shortcut had done nothing.
  expect(page.shown()).toBe(made);
  await userEvent.keyboard('{Control>}z{/Control}Reminder');
  expect(page.shown()).toBe(kept);
});

// The two ends lie on different sides of the table: Ctrl+End has to lead behind two, Ctrl+Home in
// front of one. A caret that went into the table or stayed beside it would put x between the
// words.
test.each([
  ['{Control>}{End}{/Control}x', 'onetwox'],
  ['{Control>}{Home}{/Control}x', 'xonetwo'],
])('with a table in hand, the keys for the ends of the text lead there: %s', async (keys, expected) => {
  // Both cells are emptied, which takes the g flag, so that textContent is only the words of the
  // two lines and the x.
  const page = openPage(`<p>one^</p>${TABLE.replace(/>[ab]</g, '><')}<p>two</p>`);
  // openPage has left a caret behind one. The session is closed before the table is selected, so
  // that the keys meet a chosen element and not a caret in the text.
  stopTextEditing();
  selectElementForEdit(page.tab.querySelector('table')!);
  await userEvent.keyboard(keys);
  expect(page.tab.textContent).toBe(expected);
});

/** What the runtime draws where a page ends, with the words that stand on every page. */
const PAGE_END = '<div data-veskarune-overlay="doc-page-gap" contenteditable="false"><p>7</p></div>';

// The bar shows where a page ends, here also between two rows of one list, where the drawn block
// is a child of the list without being a row. Keys must look past it for the row before: in the
// first case b still goes under a, although the block stands directly in front of b.
test.each([
  ['<ul><li>a</li>|<li>^b</li></ul>', '{Tab}', '<ul><li>a<ul><li>^b</li></ul></li></ul>'],
  ['<ul><li>a</li></ul>|<p>-^</p>', ' b', '<ul><li>a</li><li>b^</li></ul>'],
  ['<ol><li>a</li></ol><p>^<br></p>|<ol><li>b</li></ol>', '{Backspace}', '<ol><li>a^</li><li>b</li></ol>'],
  ['<p>x</p><ul><li>^a</li>|<li>b^</li></ul>', 'bullets', '<p>x</p><p>^a</p><p>b^</p>'],
  ['<ul><li>a</li>|<li>^b</li>|<li>c</li></ul>', 'bullets', '<ul><li>a</li></ul><p>^b</p><ul><li>c</li></ul>'],
])('a page that ends in a list changes nothing: %s %s', async (start, keys, end) => {
  // Replaces all bars, since the last row has two of them, one on each side of b.
  const page = openPage(start.replaceAll('|', PAGE_END));
  // The word bullets stands for the toolbar command and is not typed. On rows that are in a list
  // already the command takes them out: of a, b and c with the caret in b, two lists remain with b
  // as a paragraph between them.
  if (keys === 'bullets') applyToolbarAction({ command: 'insertUnorderedList' });
  else await userEvent.keyboard(keys);
  // The block is taken out by its exact text. If an edit had changed anything inside it, it would
  // not match, would stay in the result and make the comparison fail.
  expect(page.shown().replaceAll(PAGE_END, '')).toBe(end);
});

// The command is given twice, once into the list and once out of it, and the line has to come back
// exactly as it was, caret included.
test('a text in two languages goes into a list and out of it with its translation', () => {
  // Both lines carry the same pair, a, and differ only in their language; that is what makes one
  // the translation of the other. Losing either attribute on the way through the list would cut
  // the tie.
  const [text, other] = ['en', 'de'].map((lang) => `data-lx-pair="a" data-lx-pair-lang="${lang}"`);
  const page = openPage(`<p ${text}>one^</p><p ${other}>eins</p>`);
  applyToolbarAction({ command: 'insertUnorderedList' });
  // The attributes move from the paragraph to the row, and only the line with the caret goes into
  // the list. The German line stays a paragraph behind it.
  expect(page.shown()).toBe(`<ul><li ${text}>one^</li></ul><p ${other}>eins</p>`);
  applyToolbarAction({ command: 'insertUnorderedList' });
  expect(page.shown()).toBe(`<p ${text}>one^</p><p ${other}>eins</p>`);
});

// Joining the lines removes the paragraph that the comment was tied to. Its id therefore has to
// live on around the words that came from it, or the comment would point at nothing.
test('a comment finds its words in the paragraph to which they are joined', async () => {
  const { tab } = openPage('<p>one</p><p data-lumivex-ele-id="said">^two</p>');
  // Looks the element up anew on each call, because it is not the same one throughout: a paragraph
  // at first, a span after the join and a paragraph again after undo.
  const place = () => tab.querySelector('[data-lumivex-ele-id="said"]')!;
  highlightCommented(['said']);
  // The marked ids are kept outside this test, so they are set back to none when it ends, also
  // when a check fails.
  onTestFinished(() => highlightCommented([]));
  await userEvent.keyboard('{Backspace}x');
  // The caret stands where the lines met, so x lands between one and two. The span holds two
  // alone: neither the older words nor the x typed in front of it become part of what was
  // commented.
  expect([tab.textContent, place().localName, place().textContent]).toEqual(['onextwo', 'span', 'two']);
  // One step back is enough for the x and the join together: there are two lines again, and the id
  // is on a paragraph.
  performUndo();
  expect([tab.childElementCount, place().localName]).toEqual([2, 'p']);
});

// Here the page ends between two whole lines and not inside a list. In the first row the selection
// covers a but only touches the start of the heading, so x replaces a and the heading keeps its b.
// In the last row both words are bold, so Ctrl+B takes the bold from both, across the gap.
test.each([
  ['<p>^a</p>', '<h2>^b</h2>', '{Delete}x', '<p>x^</p><h2>b</h2>'],
  ['<p>a^</p>', '<p>^b</p>', '{Delete}', '<p>a^b</p>'],
  ['<p>^<b>a</b></p>', '<p><b>b</b>^</p>', '{Control>}b{/Control}', '<p>^a</p><p>b^</p>'],
])('a page that ends between %s and %s changes nothing for %s', async (above, below, keys, shown) => {
  const page = openPage(above + PAGE_END + below);
  await userEvent.keyboard(keys);
  // Each of these pages has one gap, so replacing the first match is enough.
  expect(page.shown().replace(PAGE_END, '')).toBe(shown);
});

// In a document an empty line ends a quote, so the second Enter leaves it. Here the quote is the
// box, and leaving it would put the text outside the box on the slide; both Enters have to make
// lines within it.
test('on a slide, a quote that is a box itself does not end at an empty line', async () => {
  openPage('');
  // The session that openPage began is closed before the body is replaced, so that none stays open
  // on elements that are no longer in the page.
  stopTextEditing();
  document.body.innerHTML =
    '<main data-lumivex-presentation><section data-lumivex-slide><blockquote data-lumivex-box><p>a</p><p>b</p></blockquote></section></main>';
  const box = document.querySelector('blockquote')!;
  startTextEditing(box);
  // The offset counts child nodes, not letters: 1 is behind the text node of the last paragraph,
  // so the caret is at the end of b.
  getSelection()!.collapse(box.lastElementChild, 1);
  await userEvent.keyboard('{Enter}{Enter}c');
  // The empty entry is the line of the first Enter. It has to stay, and c has to be in a fourth
  // line of the same box.
  expect([...box.children].map((line) => line.textContent)).toEqual(['a', 'b', '', 'c']);
});

// A space is easily taken for a command, as browsers scroll by it outside of text. It has to open
// the paragraph for writing and also be written itself, or the result would be onetwo.
test('a space is a first letter like any other in a selected paragraph of a free page', async () => {
  openPage('');
  stopTextEditing();
  document.body.innerHTML = '<p>one</p>';
  selectElementForEdit(document.querySelector('p')!);
  await userEvent.keyboard(' two');
  expect(document.querySelector('p')!.textContent).toBe('one two');
});

// Alt usually means a shortcut, so a key pressed with it would not open the box. On Apple's
// keyboards it also writes signs such as @, and there the press has to count as typing.
test('a sign that Apple’s keyboards write with Alt is a first letter, too', () => {
  // The platform is read through a getter, which is replaced for this test and restored
  // afterwards, so that later tests see the real system again.
  const system = vi.spyOn(navigator, 'platform', 'get').mockReturnValue('MacIntel');
  onTestFinished(() => system.mockRestore());
  openPage('');
  stopTextEditing();
  document.body.innerHTML = '<p>one</p>';
  const text = document.querySelector('p')!;
  selectElementForEdit(text);
  text.dispatchEvent(new KeyboardEvent('keydown', { key: '@', code: 'KeyL', altKey: true, bubbles: true }));
  // A key event sent by script writes no letter. What can be checked is that the paragraph has
  // become editable, which is what a real key press needs for its sign to arrive.
  expect(text.isContentEditable).toBe(true);
});

// The box is selected as an element and has no caret yet. Ctrl+A must take the words of this box
// only; if it took the whole page, the second paragraph would lose its text to the next key.
test.each([
  ['new', 'new'],
  ['{Backspace}', ''],
])('Ctrl+A and %s change the words of the selected box alone', async (keys, words) => {
  openPage('');
  stopTextEditing();
  document.body.innerHTML = '<p>one</p><p>two</p>';
  selectElementForEdit(document.querySelector('p')!);
  await userEvent.keyboard('{Control>}a{/Control}');
  await userEvent.keyboard(keys);
  expect([...document.querySelectorAll('p')].map(({ textContent }) => textContent)).toEqual([words, 'two']);
});

// No words are selected here, only the box, so the shortcut has to apply to all of its text.
test('Ctrl+B makes all words of the selected box bold, and one undo takes that back', async () => {
  openPage('');
  stopTextEditing();
  document.body.innerHTML = '<p>one</p><p>two</p>';
  const [first, second] = document.querySelectorAll('p');
  selectElementForEdit(first!);
  await userEvent.keyboard('{Control>}b{/Control}');
  // Bold may be written as a tag around the words or as a style on the paragraph. The weight is
  // therefore measured on an inner element if there is one and otherwise on the paragraph itself.
  const weights = () =>
    [first!, second!].map((el) => getComputedStyle(el.querySelector('b, strong, span') ?? el).fontWeight);
  expect(weights()).toEqual(['700', '400']);
  // The shortcut is pressed once, so the whole change has to be one step in the history.
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(weights()).toEqual(['400', '400']);
});

// The caret starts in another paragraph and has to come along with the click. Backspace removes
// the thing that was clicked, and x is written in its place: between a and b, or at the start of
// the next line when a formula filled a line of its own.
test.each([
  ['<p>a<img alt="" width="40" height="40">b</p>', '<p>ax^b</p>'],
  ['<p>a<span data-lx-equation="inline"><math><mi>y</mi></math></span>b</p>', '<p>ax^b</p>'],
  ['<div data-lx-equation="block"><math><mi>y</mi></math></div><p>b</p>', '<p>x^b</p>'],
])('a click takes the picture or formula of %s, and the next key is about it', async (start, end) => {
  const page = openPage(`${start}<p>elsewhere^</p>`);
  // The lookup takes the picture or the formula, whichever the row has. The picture has a width
  // and height because it has no source, and without a size there would be little to click on.
  await userEvent.click(page.tab.querySelector('img, [data-lx-equation]')!);
  await userEvent.keyboard('{Backspace}x');
  expect(page.shown()).toBe(`${end}<p>elsewhere</p>`);
});

/**
 * Takes the ids out of markup so that two states can be compared by what a reader sees. The
 * pattern begins with the space before the attribute; without it a paragraph would keep a stray
 * space in its tag and differ from one that never had an id.
 */
function withoutIds(html: string): string {
  return html.replace(/ data-lumivex-ele-id="[^"]*"/g, '');
}

// The Cyrillic letter я sits on the key that is Z on a Latin keyboard. Undo has to go by the place
// of the key, since the letter it writes is not z.
test('a shortcut is the key, whatever letters the keyboard writes', async () => {
  const page = openPage('<p>one^</p>');
  // Events are built by hand because key and code must disagree here. They go to the focused
  // element and bubble, so they pass the same listeners as a real press.
  const press = (key: string, code: string, shiftKey = false) =>
    document.activeElement!.dispatchEvent(
      new KeyboardEvent('keydown', { key, code, ctrlKey: true, shiftKey, bubbles: true, cancelable: true }),
    );
  await userEvent.keyboard(' two');
  press('я', 'KeyZ');
  // The four characters of ' two' go in a single step. With Shift the same key means redo and
  // brings them back together.
  expect(page.tab.textContent).toBe('one');
  press('Я', 'KeyZ', true);
  expect(page.tab.textContent).toBe('one two');
});

// Here an element is selected but the page has no selection range at all, so the browser itself
// has nothing to delete. The key must act on the chosen element and remove it whole, not just its
// words.
test('without a caret, Backspace takes away what is selected, and one undo brings it back', async () => {
  openPage('');
  stopTextEditing();
  setDocShellOn(false);
  document.body.innerHTML = '<h1>One</h1><p>Two</p>';
  selectElementForEdit(document.querySelector('p')!);
  // Selecting the paragraph may leave a range behind; it is cleared so that the case without a
  // caret is really the one tested.
  getSelection()?.removeAllRanges();
  await userEvent.keyboard('{Backspace}');
  expect(document.body.textContent).toBe('One');
  performUndo();
  // The selector asks for a paragraph right behind the heading, so undo has to bring it back to
  // its old place and not just somewhere in the page.
  expect(document.querySelector('h1 + p')!.textContent).toBe('Two');
});

test('outside a document, Enter in an empty row leaves the list level by level, and undo brings the row back', async () => {
  openPage('');
  stopTextEditing();
  setDocShellOn(false);
  const list = '<li>One<ul><li>Two</li></ul></li><li>Three</li>';
  document.body.innerHTML = `<ul>${list}</ul>`;
  // Gives the page as bare structure: tools drawn over it are removed, and opening tags lose their
  // attributes. This works on a copy, because removing the tools from the live page would take
  // them from the code that is being tested.
  const outline = () => {
    const copy = document.body.cloneNode(true) as HTMLElement;
    for (const tool of copy.querySelectorAll('[data-veskarune-overlay]')) tool.remove();
    return copy.innerHTML.replace(/<(\w+)[^>]*>/g, '<$1>');
  };
  const three = document.querySelector<HTMLElement>('body > ul > li:last-child')!;
  startTextEditing(three);
  // Selecting all contents and collapsing to the end puts the caret behind the last word, whatever
  // nodes the row is made of.
  getSelection()?.selectAllChildren(three);
  getSelection()?.collapseToEnd();
  // The first Enter makes an empty row below Three. The second finds that row empty and takes it
  // out of the list, which has no level above it, so Four becomes a paragraph.
  await userEvent.keyboard('{Enter}{Enter}Four');
  expect(outline()).toBe(`<ul>${list}</ul><p>Four</p>`);
  // The first step takes back Four, the second takes back leaving the list. The empty row of the
  // first Enter is then there again, which is why the expected list ends in one.
  performUndo();
  performUndo();
  expect(outline()).toBe(`<ul>${list}<li><br></li></ul>`);

  const two = document.querySelector<HTMLElement>('ul ul li')!;
  startTextEditing(two);
  getSelection()?.selectAllChildren(two);
  getSelection()?.collapseToEnd();
  await userEvent.keyboard('{Enter}{Enter}Half');
  // Two is one level down, so the second Enter leads only to the level above: Half becomes a row
  // between One and Three. Only this part is compared, as the empty row from before still stands
  // at the end of the list.
  expect(outline()).toContain('<li>Two</li></ul></li><li>Half</li><li>Three</li>');
});

// Undo can remove the very line that is open for writing. The next key still has to find an open
// line, so each undo here is followed by typing without a new click.
test('outside a document, writing goes on after an undo, also when the open line was taken away', async () => {
  openPage('');
  stopTextEditing();
  setDocShellOn(false);
  document.body.innerHTML = '<p>One</p><p>Two</p>';
  // Takes direct children of the body only, and their words only, so that tools drawn elsewhere
  // and attributes don't count.
  const paragraphs = () => Array.from(document.querySelectorAll('body > p'), (line) => line.textContent);
  startTextEditing(document.querySelector('p')!);
  getSelection()?.selectAllChildren(document.querySelector('p')!);
  getSelection()?.collapseToEnd();
  await userEvent.keyboard('!{Enter}');
  // Takes back the Enter alone; the exclamation mark before it stays. The line with the caret is
  // gone, and ? has to go behind 'One!'.
  performUndo();
  await userEvent.keyboard('?');
  expect(paragraphs()).toEqual(['One!?', 'Two']);
  // These two steps take away the question mark and then the exclamation mark, so the full stop
  // lands directly behind One.
  performUndo();
  performUndo();
  await userEvent.keyboard('.');
  expect(paragraphs()).toEqual(['One.', 'Two']);
});

// Ctrl+Z reaches a form field here, and browsers keep an undo of their own for fields. A checkbox
// has no written text to take back, so the shortcut belongs to the page.
test('outside a document, who has ticked a box takes back what they wrote before', async () => {
  openPage('');
  stopTextEditing();
  setDocShellOn(false);
  document.body.innerHTML = '<p>One</p><form><input type="checkbox"></form>';
  const line = document.querySelector('p')!;
  startTextEditing(line);
  getSelection()?.selectAllChildren(line);
  getSelection()?.collapseToEnd();
  await userEvent.keyboard('!');
  stopTextEditing();
  // Focus is all the test needs; the box is not really ticked. The session has been closed before,
  // so no open text receives the key.
  document.querySelector('input')!.focus();
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(document.querySelector('p')!.textContent).toBe('One');
});

// The heading is taken back while the line is empty, and x must land in that same line as a plain
// paragraph. The next two steps remove x and then the line itself; redo makes the line again, and
// y has to go into it.
test('whoever takes a step back in an empty line, or does Enter again, writes on in that line', async () => {
  const page = openPage('<p>one^</p>');
  await userEvent.keyboard('{Enter}');
  applyToolbarAction({ command: 'setBlockType', value: 'h2' });
  performUndo();
  await userEvent.keyboard('x');
  expect(page.shown()).toBe('<p>one</p><p>x^</p>');
  performUndo();
  performUndo();
  performRedo();
  await userEvent.keyboard('y');
  expect(page.shown()).toBe('<p>one</p><p>y^</p>');
});

// The table is put where the empty line was, so undo has to bring back the line together with the
// caret in it.
test('a table in an empty line is taken back, and the next words go into that line', async () => {
  const { tab } = openPage('<p>one</p><p data-lumivex-ele-id="empty">^<br></p><p>two</p>');
  applyToolbarAction({ command: 'insertTable', value: '2x2' });
  performUndo();
  await userEvent.keyboard('x');
  // Lists the words of every block in the page, so a table left behind or a second empty line
  // would show as one more entry.
  expect(Array.from(tab.children, (line) => line.textContent)).toEqual(['one', 'x', 'two']);
});

// Undoing the first words leaves the line empty again. It must stay in place and keep the caret,
// or Three would go into the line above or into a new one.
test('on a slide, the first words of a line are taken back, and the next ones go into the same line', async () => {
  openPage('');
  stopTextEditing();
  setDocShellOn(false);
  document.body.innerHTML =
    '<section data-lumivex-slide><div data-lumivex-box><p>One</p><p><br></p></div></section>';
  const box = document.querySelector<HTMLElement>('[data-lumivex-box]')!;
  startTextEditing(box);
  // The last paragraph holds only a line break; offset 0 puts the caret in front of it, where the
  // first letter is expected.
  getSelection()!.collapse(box.lastElementChild, 0);
  await userEvent.keyboard('Two');
  performUndo();
  await userEvent.keyboard('Three');
  expect(Array.from(document.querySelectorAll('p'), (line) => line.textContent)).toEqual(['One', 'Three']);
});

// After Escape, Tab moves the focus as it does on any page. The click has to bring writing back,
// so that Tab is again a key of the text.
test('after Escape and a click into the text, Tab writes there', async () => {
  const page = openPage('<p>one</p><p>two^</p>');
  await userEvent.keyboard('{Escape}');
  await userEvent.click(page.tab.firstElementChild!);
  await userEvent.keyboard('{Tab}x');
  // Had Tab moved on to another element, the focus would no longer be on the text. What Tab itself
  // does depends on where in the word the click fell, so the check below only looks for the x.
  expect(document.activeElement).toBe(page.tab);
  expect(page.tab.firstElementChild!.textContent).toContain('x');
});

// With a button in focus there is no caret in use, although one stood behind one before. Keys that
// delete or write must not fall back to that old place.
test('who has come to a button by key leaves the text alone, and goes on from there', async () => {
  const page = openPage(
    '<p>one^</p><p>two</p><form><button type="button">A</button><button type="button">B</button></form>',
  );
  const before = page.tab.innerHTML;
  const [first, second] = page.tab.querySelectorAll('button');
  await userEvent.keyboard('{Escape}{Tab}');
  expect(document.activeElement).toBe(first);
  // Two keys that delete and one that writes, each of which would change the text if it were still
  // taken for the open one.
  await userEvent.keyboard('{Delete}{Backspace}x');
  expect(page.tab.innerHTML).toBe(before);
  // The second Tab has to continue from the first button, so the keys between must not have moved
  // the focus either.
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(second);
  expect(page.tab.innerHTML).toBe(before);
});

// The ^ is here the place of a press, not a caret set by openPage. Writing starts where the words
// were pressed: 'on^e' and x give 'onxe'. If another line was pressed than the one selected,
// writing starts at the selected line's end, and a box on a slide is also written in at its end.
test.each([
  ['<p>on^e</p>', 'x', '<p>onxe</p>'],
  ['<p>on^e</p>', '{Enter}x', '<p>on</p><p>xe</p>'],
  ['<p>one^ two</p>', '{Enter}x', '<p>one</p><p>x two</p>'],
  ['<p>one^ two</p>', '{Enter}{Backspace}', '<p>one two</p>'],
  ['<p>one^\u3000two</p>', '{Enter}', '<p>one</p><p>\u3000two</p>'],
  ['<p>one^&nbsp;&nbsp;two</p>', '{Enter}', '<p>one</p><p>&nbsp;&nbsp;two</p>'],
  ['<p>one^</p><p>two</p>', '{Enter}x', '<p>one</p><p>x</p><p>two</p>'],
  ['<ul><li>one^</li><li>two</li></ul>', '{Enter}x', '<ul><li>one</li><li>x</li><li>two</li></ul>'],
  // Selected without a press in its words.
  ['<p>one</p><p>t^wo</p>', '{Enter}x', '<p>one</p><p>x</p><p>two</p>'],
  // A box on a slide is written in at its end.
  ['<div data-lumivex-slide=""><p>on^e</p></div>', 'x', '<div data-lumivex-slide=""><p>onex</p></div>'],
])(
  'whoever has pressed a text of a free page, %s, and types %s writes there',
  async (pressed, keys, written) => {
    openPage('');
    stopTextEditing();
    document.body.innerHTML = `<main>${pressed}</main>`;
    const lines = [...document.querySelectorAll('p, li')];
    // The mark is looked for in the first text node of its line, so a row of this table must have
    // it before any inner element.
    const words = lines.find((line) => line.textContent.includes('^'))!.firstChild as Text;
    const at = words.data.indexOf('^');
    words.deleteData(at, 1);
    // A click made by script does not move the caret as a real press does, so the caret is set
    // first, at the offset where the mark was.
    getSelection()!.collapse(words, at);
    words.parentElement!.click();
    // Selects the first line, whichever was pressed. In the row with 't^wo' these are two
    // different lines, and that is what it tests.
    selectElementForEdit(lines[0]!);
    await userEvent.keyboard(keys);
    stopTextEditing();
    const page = document.querySelector('main')!.innerHTML;
    expect(page.replace(/ data-lumivex-ele-id="[^"]*"/g, '')).toBe(written);
  },
);

/**
 * A footnote number in the middle of a line that can't be edited. It parts the words around it, so
 * a triple click may stop at it instead of reaching to the line's end.
 */
const NOTE = '<sup contenteditable="false">1</sup>';

// A line is what lies between two breaks as well: of three lines in one paragraph only the middle
// one is emptied, and both breaks stay. A row that has a list below it loses its words but keeps
// that list.
test.each([
  [`<p>See ${NOTE} on page ${NOTE} now.</p><p>b</p>`, '<p><br></p><p>b</p>'],
  [`<p>a<br>See ${NOTE} now<br>b</p>`, '<p>a<br><br>b</p>'],
  [`<ul><li>See ${NOTE} now<ul><li>b</li></ul></li></ul>`, '<ul><li><ul><li>b</li></ul></li></ul>'],
])('three presses and Delete take away all words of a line: %s', async (line, left) => {
  const page = openPage(line);
  // The click position counts from the corner of the element that is clicked, hence the
  // differences of offsets. With the note at 60 and its parent at 20, x is 60 - 20 - 8 = 32, just
  // left of the note.
  const note = page.tab.querySelector('sup')!;
  // On the words right before it.
  await userEvent.tripleClick(note.parentElement!, {
    position: {
      x: note.offsetLeft - note.parentElement!.offsetLeft - 8,
      y: note.offsetTop - note.parentElement!.offsetTop + 6,
    },
  });
  await userEvent.keyboard('{Delete}');
  // The caret mark is taken out, so only what is left of the text is compared, not where the caret
  // ends up.
  expect(page.shown().replace('^', '')).toBe(left);
});

// An input method first shows a provisional text and then replaces it with the final word. Both
// steps need an editable place, so the very first key must already open the selected box.
test('a word of an input method is written in the selected box, too', async () => {
  openPage('');
  stopTextEditing();
  document.body.innerHTML = '<p>one</p>';
  selectElementForEdit(document.querySelector('p')!);
  // Speaks to the browser directly, because a composition can't be made from plain key presses.
  // The cast names just the one method that is used here.
  const method = cdp() as unknown as { send(name: string, at: object): Promise<void> };
  // This is how a key looks that an input method has taken for itself: its name is Process, and it
  // doesn't tell which letter is meant. It still has to count as the start of writing.
  await method.send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    key: 'Process',
    windowsVirtualKeyCode: 229,
  });
  await method.send('Input.imeSetComposition', { text: 'に', selectionStart: 1, selectionEnd: 1 });
  // The final word replaces the provisional に, so only 日 may stand behind one.
  await method.send('Input.insertText', { text: '日' });
  expect(document.querySelector('p')!.textContent).toBe('one日');
});
