// A web site of three pages, made of the words of the request: the stand-in for what an AI writes when it is asked for one.
import { escapeHtml } from '#shared/text/escape-html.ts';

/**
 * A whole HTML document with the file name under which the other pages link to it. The name is
 * plain text; siteUnder encodes it when it writes a link.
 */
export interface SamplePage {
  name: string;
  html: string;
}

/** The first one is its main page. */
export function sampleSite(title: string): SamplePage[] {
  // Escaped once, here: page() and the welcome text put the name into markup as it is, so a caller
  // passes plain text.
  const name = escapeHtml(title);
  // The order matters: siteReply takes the first page as the main one, and siteUnder pairs pages
  // with new names by position.
  return [
    page('index.html', name, 'Welcome', WELCOME.replace('{title}', name)),
    page('programme.html', name, 'Programme', PROGRAMME),
    page('getting-here.html', name, 'Getting here', GETTING_HERE),
  ];
}

/** The same pages under other names, in this order: their menus lead to these. */
export function siteUnder(site: readonly SamplePage[], names: readonly string[]): SamplePage[] {
  // Names are paired by position, so there must be at least as many as pages; the exclamation mark
  // does not check this.
  const nameNow = new Map(site.map(({ name }, at) => [name, names[at]!]));
  // Only a link that exactly equals an old name is changed. With index.html renamed to "Our
  // fair.html", its links become href="Our%20fair.html", while any other address stays as it was.
  // Each link is looked up once by its old name, so two pages can even swap names.
  const led = (whole: string, name: string) =>
    nameNow.has(name) ? `href="${encodeURIComponent(nameNow.get(name)!)}"` : whole;
  return site.map(({ name, html }) => ({
    name: nameNow.get(name)!,
    html: html.replace(/href="([^"]*)"/g, led),
  }));
}

/**
 * The menu of every page, in this order. The addresses have to equal the names that sampleSite
 * gives its pages: the mark for the current page and the renaming in siteUnder both compare them.
 */
const PAGES = [
  ['index.html', 'Welcome'],
  ['programme.html', 'Programme'],
  ['getting-here.html', 'Getting here'],
];

/**
 * Title and content go in unescaped, so both must be markup already. The heading is used only in
 * the title element; the visible h1 is part of the content.
 */
function page(name: string, title: string, heading: string, content: string): SamplePage {
  // The link to the page itself gets aria-current, which the style sheet also uses to colour it.
  const links = PAGES.map(
    ([address, label]) => `<a href="${address}"${address === name ? ' aria-current="page"' : ''}>${label}</a>`,
  );
  // For a site called Spring fair, the main page is titled "Spring fair" and the second "Programme
  // – Spring fair". The line break after the closing nav tag is needed: mainPageAlone removes the
  // menu by a pattern that ends with it.
  const html = `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${name === 'index.html' ? title : `${heading} – ${title}`}</title>
<style>
${STYLE}
</style>
</head>
<body>
<header>
<strong>${title}</strong>
<nav aria-label="Pages">
${links.join('\n')}
</nav>
</header>
<main>
${content}
</main>
<footer><p>Made with care by the people of the harbour.</p></footer>
</body>
</html>
`;
  return { name, html };
}

/**
 * The hero's negative side margins undo the 6vw padding of main, so its colour reaches both edges
 * of the window.
 */
const STYLE = `:root { --ground: #fbf7ef; --ink: #21302f; --sea: #155e63; --sand: #f0dcb4; --coral: #b8452f }
* { box-sizing: border-box }
body { margin: 0; background: var(--ground); color: var(--ink); font: 1.125rem/1.6 Georgia, serif }
header { display: flex; flex-wrap: wrap; gap: .5rem 2rem; align-items: baseline; padding: 1.25rem 6vw }
header strong { flex: 1; color: var(--sea) }
nav a { margin-inline-end: 1.25rem; color: inherit }
nav a[aria-current] { color: var(--coral); text-decoration: none }
main { padding: 0 6vw 4rem }
h1 { max-width: 16ch; margin: 0 0 1rem; font-size: clamp(2.25rem, 6vw, 4.5rem); line-height: 1.05 }
h2 { margin: 2.5rem 0 .5rem; color: var(--sea) }
.hero { margin: 0 -6vw 3rem; padding: 12vh 6vw; background: var(--sea); color: #fff }
.hero p { max-width: 44ch; font-size: 1.375rem }
.cards { display: grid; grid-template-columns: repeat(auto-fit, minmax(15rem, 1fr)); gap: 1.5rem }
.cards article { padding: 1.5rem; border-radius: 1rem; background: var(--sand) }
.cards h2 { margin-top: 0 }
table { width: 100%; max-width: 52rem; border-collapse: collapse }
th, td { padding: .75rem 1rem .75rem 0; border-bottom: 1px solid #21302f33; text-align: start }
footer { padding: 2rem 6vw; font-size: 1rem }`;

/**
 * The one text with a place for the name, which sampleSite fills in before page() wraps it.
 */
const WELCOME = `<section class="hero">
<h1>{title}</h1>
<p>One day by the water: music on the quay, bread from the stone oven, and boats that take you along.</p>
</section>
<div class="cards">
<article><h2>For the hungry</h2><p>Fourteen stalls cook what grows here and what came in with the morning's nets.</p></article>
<article><h2>For the curious</h2><p>Learn to tie three knots, to mend a sail, and to tell a gull from a tern.</p></article>
<article><h2>For the small ones</h2><p>A row of tin boats waits in the shallow basin, with a prize for the slowest.</p></article>
</div>`;

const PROGRAMME = `<h1>What happens when</h1>
<p>Come and go as you like. Nothing has to be booked but the boats.</p>
<table>
<tbody>
<tr><th>Time</th><th>What</th><th>Where</th></tr>
<tr><td>9:00</td><td>The stalls open, with coffee for early birds</td><td>Quay</td></tr>
<tr><td>11:00</td><td>Three knots in half an hour</td><td>Net loft</td></tr>
<tr><td>13:00</td><td>The long table: soup for everybody</td><td>Yard</td></tr>
<tr><td>15:00</td><td>The slow race of the tin boats</td><td>Basin</td></tr>
<tr><td>17:00</td><td>The harbour choir</td><td>Stage</td></tr>
</tbody>
</table>`;

const GETTING_HERE = `<h1>By land and by water</h1>
<h2>On foot or by bicycle</h2>
<p>Follow the blue ribbons from the station. It takes twelve minutes, and there is room for two hundred bicycles behind the net loft.</p>
<h2>By boat</h2>
<p>Guests moor at the outer pier. Call the harbour office before you come in, and bring a long line.</p>
<h2>With a wheelchair</h2>
<p>The quay is level, and all stalls can be reached from it. Two places to park are kept free beside the yard.</p>`;
