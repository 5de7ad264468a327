// For tests: a document of three tabs with everything that the program can store in one.
import { buildChart } from '#shared/charts/table/build-chart.ts';
import { CHART_PLOT_ATTR, CHART_PLOT_STYLE } from '#shared/charts/table/markers.ts';
import { equationHtml } from '#shared/math/tex-to-mathml.ts';

/**
 * A cell that holds nothing but its words: without a raw value or a formula, the chart has only
 * text such as "120" to read its numbers from.
 */
const cell = (text: string) => ({ text, raw: null, format: null, formula: null });
/**
 * Feeds both the chart and the table below it, so the two show the same numbers. The total in the
 * last row of that table is typed by hand: 120 + 180 + 240 = 540. Whoever changes a row here has
 * to change it there too.
 */
const VISITORS = [
  ['January', '120'],
  ['February', '180'],
  ['March', '240'],
];
/**
 * Built once, when the module loads. The empty footer keeps the total out of the chart.
 */
const CHART = buildChart({
  id: 'visitors',
  headers: ['Month', 'Visitors'],
  rows: VISITORS.map((row) => row.map(cell)),
  footer: [],
});

/**
 * `left` is in percent, and a shape is 28 wide: 8 reaches to 36 and 62 to 90, so the two shapes
 * don't touch. The drawing is stretched to its box, while the outline keeps its thickness. `text`
 * goes in as markup, so signs such as & have to be escaped by the caller.
 */
const shape = (left: number, text: string) =>
  `<div data-lx-shape="round-rectangle" style="position:absolute;left:${left}%;top:25%;width:28%;height:50%"><svg viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true" style="position:absolute;inset:0;width:100%;height:100%"><rect width="100" height="100" rx="12" fill="#dceafb" stroke="#2563c9" vector-effect="non-scaling-stroke"></rect></svg><div data-lx-shape-text style="position:absolute;inset:8%;display:flex;align-items:center;justify-content:center;color:#202124;font-size:15px">${text}</div></div>`;

/**
 * Needs no file beside the document. Quotes are written as %22, as a plain one would end the `src`
 * attribute, and the # of colours as %23, as a plain one would cut the address off there.
 */
const PICTURE =
  'data:image/svg+xml,%3Csvg xmlns=%22http://www.w3.org/2000/svg%22 width=%22320%22 height=%22120%22%3E%3Crect width=%22320%22 height=%22120%22 fill=%22%237fc0bb%22/%3E%3Ccircle cx=%22250%22 cy=%2240%22 r=%2222%22 fill=%22%23fff3d6%22/%3E%3C/svg%3E';

/**
 * References go by name: `ships`, `sails` and `map` must stay the ids of their targets, and `n1`
 * joins the footnote's sign to its note. The numbers in the fields (9, 9 and 7) are typed in, and
 * nothing here counts them.
 */
const REPORT = `
<header data-lx-doc-header><p>Harbour office</p></header>
<h1>The harbour in spring</h1>
<p data-lx-style="subtitle">What we have seen since winter</p>
<nav data-lx-toc contenteditable="false"><a href="#ships">Ships<span data-lx-field="page-of" data-lx-ref="ships">9</span></a><a href="#sails" data-lx-toc-level="2">Sails<span data-lx-field="page-of" data-lx-ref="sails">9</span></a></nav>
<h2 id="ships">Ships</h2>
<p>Old boats <b>came </b>back<sup data-lx-fn="n1" contenteditable="false"></sup>, as <i>figure <span data-lx-field="number-of" data-lx-ref="map">7</span></i> shows, with <u>tarred</u> and <s>painted</s> hulls.<br>Their <a href="https://example.org/people?a=1&amp;b=2">crews</a> know H<sub>2</sub>O and <code>salt | sugar</code>.</p>
<figure id="map"><img src="${PICTURE}" alt="Quay" width="320" height="120"><figcaption data-lx-caption="figure">Morning light</figcaption></figure>
<h3 id="sails">Sails</h3>
<p style="text-align: center">Canvas, in the middle</p>
<section data-lx-doc-columns="2"><p>Left column</p><hr data-lx-break="column"><p>Right column</p></section>
<blockquote><p>Wind is free.</p><p>Rope is not.</p></blockquote>
<hr>
<section data-lx-footnotes><p data-lx-fn-note="n1">Twelve of them.</p></section>
<footer data-lx-doc-footer><p>Page <span data-lx-field="page">1</span></p></footer>`;

/**
 * The empty lines, the indent and the '#2' in the code are there on purpose: a reader that
 * squeezes blank space, or takes # for a heading, would change them. Nothing may be indented for
 * looks inside `pre`.
 */
const FIGURES = `
<h1>Numbers</h1>
<figure data-lx-object ${[...CHART.attrs].map(([name, value]) => `${name}="${value}"`).join(' ')}><div ${CHART_PLOT_ATTR} style="${CHART_PLOT_STYLE}">${CHART.svg}</div></figure>
<table id="visitors"><caption><figcaption data-lx-caption="table">Counted by hand</figcaption></caption><thead><tr><th>Month</th><th>Visitors</th></tr></thead><tbody>${VISITORS.map((row) => `<tr>${row.map((text) => `<td>${text}</td>`).join('')}</tr>`).join('')}<tr><td colspan="2">Together <p>540</p></td></tr></tbody></table>
<p>Inline ${equationHtml('a^2 + b^2')} and below:</p>
${equationHtml('\\frac{x}{y} = \\sqrt{2}', { display: true, numbered: true })}
<figure data-lx-object aria-label="Towing"><div data-lx-draw style="position:relative;width:100%;aspect-ratio:16/5">${shape(8, 'Tugboat')}${shape(62, 'Freighter')}</div></figure>
<pre><code class="language-js">const knots = 4;


if (knots > 3) {
    moor('#2');
}</code></pre>`;

/**
 * The second list starts at 4, so "Chain" is 5. The hidden button comes first in the form because
 * Enter presses a form's first submit button. Both radio buttons share one name, so only "Large"
 * is chosen. At the end stands a paragraph without words.
 */
const TASKS = `
<h1>Tasks</h1>
<ul data-lx-list="check"><li data-lx-checked>Sweep</li><li>Paint<ul data-lx-list="check"><li>Bollards</li></ul></li></ul>
<ol start="4"><li>Anchor</li><li>Chain<ul><li>Shackle<br></li></ul></li></ol>
<form><button type="submit" hidden data-lx-enter-guard></button>
<div class="veska-rune-form-group"><p>Berth size</p><div class="veska-rune-form-input"><label><input type="radio" name="size"> <span>Small</span></label> <label><input type="radio" name="size" checked> <span>Large</span></label></div></div>
<div class="veska-rune-form-group"><p>Skipper</p><div class="veska-rune-form-input"><input name="skipper"></div></div>
<button type="button">Reserve</button></form>
<figure data-lx-signature data-lx-signature-role="Tenant" contenteditable="false"><div data-lx-signature-mark></div><figcaption><span data-lx-signature-name>Tenant</span><span data-lx-signature-below>Signature</span></figcaption></figure>
<p><br></p>`;

/**
 * With more than one tab, the Markdown export writes each tab's title as a heading above its
 * content. It drops the footer of the first tab, which holds a page number, but has no such reason
 * to drop the header.
 */
export const SAMPLE_DOCUMENT = `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><title>Harbour report</title>
<link rel="stylesheet" href="/dist/static/doc/doc-widget.css"></head>
<body><article data-lx-visual="doc@v1" data-lx-doc data-lx-doc-look="modern" data-lx-doc-cover="sea">
<section data-lx-doc-tab data-lx-doc-tab-title="Report">${REPORT}</section>
<section data-lx-doc-tab data-lx-doc-tab-title="Figures">${FIGURES}</section>
<section data-lx-doc-tab data-lx-doc-tab-title="Tasks">${TASKS}</section>
</article></body></html>`;
