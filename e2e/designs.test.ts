// Somebody gives a deck one design after the other, takes the last one back, and finds the first deck in the history; a
// document gets a design, too. All of it works without a service.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import axe from 'axe-core';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { kitPreview } from '../apps/desktop/main/design-kits/kit-preview.ts';
import { themedSeed, themeOptions } from '../apps/desktop/main/design-kits/kit-theme.ts';
import { SHIPPED_SLUGS, type ShippedKit, shippedKit } from '../apps/desktop/main/design-kits/shipped-kits.ts';
import { kitStartPage } from '../apps/desktop/main/design-kits/start-page.ts';
import { DIST } from '../scripts/folders.ts';
import { TEST_BROWSER } from '../scripts/test-browser.ts';
import { blankDocumentHtml } from '../shared/page/format/blank-document.ts';
import type { ThemeChoice } from '../shared/service/designs.ts';
import { documentFrame, type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';

const box = (place: string, content: string) => `<div data-lumivex-box style="${place}">${content}</div>`;
/**
 * An empty role leaves the attribute out altogether: `role &&` then gives the empty string.
 */
const slide = (role: string, ...boxes: string[]) =>
  `<section data-lumivex-slide data-lumivex-canvas${role && ` data-slide-role="${role}"`}>${boxes.join('')}</section>`;
/**
 * In percent of the slide, the title reaches from 6 to 94 across. The two columns below it take 6
 * to 47 and 53 to 94, which leaves a gap of 6 as wide as the margins.
 */
const TOP = 'left:6%;top:9%;width:88%;height:16%';
const LEFT = 'left:6%;top:30%;width:41%;height:60%';
const RIGHT = 'left:53%;top:30%;width:41%;height:60%';
/**
 * Six slides with contents that a change of design could lose: a list in a list, a table, words
 * without an element around them, and five boxes on one slide.
 */
const DECK = `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>Harbour talk</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css"></head>
<body><div data-lx-visual="presentation@v1" data-lumivex-presentation>
${slide('cover', box(TOP, '<h1>Quay & pier</h1>'), box(LEFT, '<p>Ideas for spring</p>'))}
${slide('', box(TOP, '<h2>Why</h2>'), box(LEFT, '<ul><li>Sun<ul><li>wind</li></ul></li><li>boats</li></ul>'))}
${slide('', box(TOP, '<h2>Costs</h2>'), box(LEFT, '<table><tr><th>Tents</th><td>120 €</td></tr></table>'), box(RIGHT, 'loose words'))}
${slide('section', box(TOP, '<h1>Who helps</h1>'))}
${slide('', box(TOP, '<h2>People</h2>'), ...['Ada', 'Ben', 'Chiara', 'Dov', 'Eve'].map((name) => box(LEFT, `<p>${name}</p>`)))}
${slide('closing', box(TOP, '<h1>Thanks</h1>'), box(LEFT, '<p>See you there</p>'))}
</div></body></html>`;
const WORDS = `Quay Ideas for spring Why Sun wind boats Costs Tents 120 loose words Who helps People Ada Ben Chiara Dov Eve Thanks See you there`;

/**
 * The tests up to the service share this program, its window and its workspace. Each begins by
 * going to its own address, so none depends on where the last one stopped.
 */
let program: Program;
let page: Page;
const soon = { timeout: 15_000 };
const fileOf = (name: string) => join(program.workspace, name);
/**
 * Reads the file anew at each call, so a poll sees what the program has saved since.
 */
const saved = (name = 'Talk/index.html') => readFileSync(fileOf(name), 'utf8');
/**
 * Gives undefined for a deck without a design, which is how "Plain" and the deck before its first
 * design are told from the rest.
 */
const designIn = () => /<style data-lx-deck-design="(\w+)"/.exec(saved())?.[1];

beforeAll(async () => {
  program = await startProgram();
  mkdirSync(fileOf('Talk'), { recursive: true });
  writeFileSync(fileOf('Talk/index.html'), DECK);
  // A dot doesn't match a line break, so the pattern takes the line of the heading and the line
  // after it, up to its last closing paragraph.
  writeFileSync(
    fileOf('Notes.html'),
    blankDocumentHtml('Notes').replace(/<h1.*\n.*<\/p>/, '<h1>Notes</h1>\n<p>See</p>'),
  );
  page = await program.open();
}, 60_000);
afterAll(() => program?.end());

test('a deck gets each design with all its words; the steps go back, and the history has the first deck', async () => {
  await page.goto(new URL('/app/~local/Talk/index.html', page.url()).href);
  const frame = page.frameLocator('iframe[src*="mode=edit"]');
  await frame.locator('[data-lxp-on-stage]').waitFor();
  for (const name of ['Journal', 'Report', 'Notebook', 'Poster', 'Plain']) {
    await page.getByRole('button', { name: 'Designs', exact: true }).click();
    await page.getByTestId('deck-templates').getByRole('button', { name }).click();
    await expect.poll(designIn, soon).toBe(name === 'Plain' ? undefined : name.toLowerCase());
    // The first piece is all that comes before the first slide. Without it, words from the head
    // can't pass for words on a slide.
    const slides = saved().split('<section').slice(1);
    expect(slides).toHaveLength(6);
    // Each tag becomes a space, so that words of neighbouring elements don't run together. The
    // words are then looked for one by one, whatever elements and order the design gives them.
    const text = slides.join(' ').replace(/<[^>]*>/g, ' ');
    for (const word of WORDS.split(' ')) expect(text).toContain(word);
    expect(saved()).toContain('<title>Harbour talk</title>');
    const slug = name === 'Plain' ? '' : `[data-lx-deck-design="${name.toLowerCase()}"]`;
    // A style element is never visible, so being attached is what can be waited for. For "Plain"
    // any style element will do.
    await frame.locator(`style${slug}`).first().waitFor({ state: 'attached' });
    await page.keyboard.press('Escape');
  }

  const press = (keys: string) => page.locator('[data-slide="0"]').press(keys);
  // Five designs made five steps. The first one back undoes "Plain" and gives Poster; four more
  // pass Notebook, Report and Journal and end at the deck without a design. One step forward is
  // Journal again.
  await press('Control+z');
  await expect.poll(designIn, soon).toBe('poster');
  for (let steps = 0; steps < 4; steps++) await press('Control+z');
  await expect.poll(designIn, soon).toBeUndefined();
  expect(saved()).toContain('loose words');
  await press('Control+Shift+z');
  await expect.poll(designIn, soon).toBe('journal');

  const versions = join(program.workspace, '.lumivex/versions');
  const kept = readdirSync(versions, { recursive: true, encoding: 'utf8' }).filter((name) =>
    /\d\.html$/.test(name),
  );
  // A nested item written as `<li>wind`, just as in DECK, marks a version of the first deck.
  const first = kept
    .map((name) => readFileSync(join(versions, name), 'utf8'))
    .filter((text) => text.includes('<li>wind'));
  expect(first.length).toBeGreaterThan(0);
}, 120_000);

test('a document gets a design, and another one', async () => {
  await page.goto(new URL('/app/~local/Notes.html', page.url()).href);
  const frame = await documentFrame(page);
  await page.getByRole('button', { name: 'Look' }).click();
  await page.getByRole('menuitem', { name: 'Design and cover' }).click();
  for (const [name, size] of [
    ['Journal', '44px'],
    ['Poster', '77.3333px'],
  ]) {
    await page.getByRole('button', { name, exact: true }).click();
    // The size of the heading tells that the design is at work in the window; the poll after it
    // tells that the design has reached the file. Either could happen without the other.
    await expect
      .poll(() => frame.locator('h1').evaluate((el) => getComputedStyle(el).fontSize), soon)
      .toBe(size);
    await expect
      .poll(() => saved('Notes.html'), soon)
      .toContain(`<style data-lx-doc-design="${name!.toLowerCase()}">`);
  }
  // The click puts the focus into the document, so that the keys reach it. Two designs were given,
  // so the first step back leads to Journal and the second to none.
  await frame.locator('h1').click();
  await page.keyboard.press('Control+z');
  await expect.poll(() => saved('Notes.html'), soon).toContain('<style data-lx-doc-design="journal">');
  await page.keyboard.press('Control+z');
  await expect.poll(() => saved('Notes.html'), soon).not.toContain('data-lx-doc-design');
  expect(saved('Notes.html')).toContain('data-lx-doc-look="modern"');
});

test('something new begins in a design, in the colours and letters that were chosen, as it was shown', async () => {
  await page.goto(new URL('/app', page.url()).href);
  await page.getByRole('button', { name: 'Create new' }).click();
  await page.getByRole('menuitem', { name: 'Presentation' }).hover();
  await page.getByRole('menuitem', { name: 'From a template', exact: true }).click();
  const gallery = page.getByTestId('template-kit-gallery');
  await gallery.getByTestId('template-chip-lively').click();
  // The number of cards is polled, since the click below should come after the chip has narrowed
  // them down to two.
  await expect.poll(() => gallery.getByTestId('template-kit-card').count()).toBe(2);
  await gallery.getByRole('button', { name: 'Poster', exact: true }).click();
  await gallery.getByRole('radio', { name: 'Mint' }).click();
  // In a group of radio buttons an arrow key moves on and chooses at once, so Pink is checked
  // without a click.
  await page.keyboard.press('ArrowRight');
  await gallery.getByRole('radio', { name: 'Pink', checked: true }).waitFor();
  // Matches a preview once it is marked as ready, so one that is still being made isn't measured.
  const shown = gallery.getByTestId('template-kit-peek').frameLocator('[data-ready="1"] iframe');
  // Runs in the page. The preview and the finished deck are measured with the same function, so
  // the two results can be compared.
  const groundOf = (root: Element) => getComputedStyle(root).getPropertyValue('--ground');
  // The expected colour comes from the kit itself, so a new shade of pink needs no change here.
  const pink = (await shippedKit('poster'))!.looks.colours.find(({ id }) => id === 'pink')!.ground;
  await expect.poll(() => shown.locator('html').last().evaluate(groundOf), soon).toBe(pink);
  await gallery.getByLabel('Name', { exact: false }).last().fill('Open air');
  await gallery.getByTestId('template-kit-use').click();
  const frame = page.frameLocator('iframe[src*="mode=edit"]');
  await frame.getByRole('heading', { name: 'Open air' }).waitFor(soon);
  // There is no poll here: the deck must have the chosen colour as soon as its heading shows, and
  // not turn pink later.
  expect(await frame.locator('html').evaluate(groundOf)).toBe(pink);
  expect(saved('Open air/index.html')).toContain('<style data-lx-deck-design="poster">');

  await page.getByRole('button', { name: 'Designs', exact: true }).click();
  await page.getByRole('radio', { name: 'Pink', checked: true }).waitFor();
  await page.getByRole('radio', { name: 'Mint' }).click();
  const mint = (await shippedKit('poster'))!.looks.colours.find(({ id }) => id === 'mint')!.ground;
  await expect.poll(() => saved('Open air/index.html'), soon).toContain(`--ground: ${mint};`);
  await expect.poll(() => frame.locator('html').evaluate(groundOf), soon).toBe(mint);
  // The change of colour rewrote the file, and the name that was given to the deck must have
  // outlived it.
  expect(saved('Open air/index.html')).toContain('Open air</h1>');
});

describe('on the service', () => {
  let service: SampleService;
  // Open until the second test resolves it. From then on it holds nothing back, so the later
  // builds run through.
  const onTheWay = Promise.withResolvers<void>();
  beforeAll(async () => {
    // Up to 0.5 this gives false at once; above that, at 0.6 for example, it gives a promise that
    // waits for `onTheWay`. That keeps a build unfinished for as long as the test needs to stop
    // it.
    const aiPace = async (sent: number) => sent > 0.5 && onTheWay.promise;
    service = await startSampleService({ designWaitMs: 4000, aiPace });
  });
  afterAll(() => service?.end());

  test('a colleague sees the new design at once, and the step back', async () => {
    const address = '/app/harbour/Spring fair/Pitch/index.html';
    const ada = await service.open('ada', address);
    const slides = ada.getByTestId('deck-rail').locator('[data-slide]');
    const bens = (await service.open('ben', address)).frameLocator('iframe[src*="mode=edit"]');
    await bens.locator('[data-lxp-on-stage]').waitFor({ timeout: 60_000 });
    // Taken before the design changes, so that the step back can be held against it word for word.
    const words = await bens.locator('[data-lumivex-presentation]').innerText();
    await ada.getByRole('button', { name: 'Designs', exact: true }).click();
    await ada.getByTestId('deck-templates').getByRole('button', { name: 'Report' }).click();
    // The class `cover` stands for the new design in Ben's window: it must come with the design
    // and be gone after the step back.
    await bens.locator('.cover').first().waitFor({ state: 'attached', timeout: 30_000 });
    // From then on the step can be taken back.
    await ada.getByText('A new design takes the words only').waitFor({ timeout: 30_000 });
    await ada.keyboard.press('Escape');
    await slides.first().press('Control+z');
    await expect.poll(() => bens.locator('.cover').count()).toBe(0);
    expect(await bens.locator('[data-lumivex-presentation]').innerText()).toBe(words);
  }, 120_000);

  test('a build that nobody chose a design for is taken up again, on the stream and from the card of runs', async () => {
    const ada = await service.open('ada', '/app/harbour/?view=files');
    // Makes a request and goes on as far as the choice of a design, without choosing. It returns
    // once the first run in the list says that it waits for the choice, so the caller starts from
    // a build that has really paused.
    const ask = async (request: string) => {
      await ada.getByRole('main').getByRole('button', { name: 'New', exact: true }).last().click();
      await ada.getByRole('menuitem', { name: 'Create with Vyr' }).click();
      await ada.getByRole('textbox', { name: 'Say what you want' }).fill(request);
      await ada.getByTestId('request-send').click();
      await ada.getByTestId('scope-question').getByRole('button', { name: 'Continue' }).click();
      await ada.getByTestId('template-kit-picker').waitFor({ timeout: 30_000 });
      // Fetched within the page, so that the request carries Ada's session.
      const runs = () => ada.evaluate(async () => (await fetch('/api/v1/ai/gen/runs')).json());
      await expect.poll(async () => (await runs()).runs[0].stopPhase, soon).toBe('awaiting_choice');
    };
    const stored = (name: string) => readFileSync(service.fileOf(`harbour/${name}/index.html`), 'utf8');
    // Opens the finished document from the dock and waits until the stream has gone before it
    // reads the file. The design and a sentence of the text are both looked for, as a build could
    // keep one and lose the other.
    const written = async (name: string, design: string) => {
      await ada.getByTestId('gen-stream-dock').getByRole('button', { name: 'Open' }).click({ timeout: 60_000 });
      await ada.getByTestId('gen-stream').waitFor({ state: 'detached' });
      expect(stored(name)).toContain(`data-lx-doc-design="${design}"`);
      expect(stored(name)).toContain('Two things depend on others');
    };
    await ask('Rules for children at the fair');
    // No card is clicked first, so this takes the design that the picker has already chosen; the
    // file is expected to have `crayons`.
    await ada.getByTestId('template-kit-use').click();
    // What is stopped and gone on with keeps its design.
    await ada.getByTestId('gen-stream').locator('[data-path]').first().waitFor(soon);
    await ada.getByTestId('gen-stream-dock').getByRole('button', { name: 'Stop' }).click();
    await ada.getByTestId('gen-stop-confirm').getByRole('button', { name: 'Stop' }).click();
    const goOn = ada.getByTestId('gen-stream-dock').getByRole('button', { name: /again|Continue/ });
    await goOn.waitFor();
    // Resolved before the build goes on. The other way round it could be held again at the same
    // place.
    onTheWay.resolve();
    await goOn.click();
    await written('Rules for children at the fair', 'crayons');

    await ada.goto(`${service.appOrigin}/app/harbour/?view=files`);
    await ask('Wine list');
    // The picker is closed with nothing chosen, and the choice is then reached from the tray
    // instead of the stream.
    await ada.getByTestId('gen-stream-close').click();
    await ada.getByTestId('gen-tray').getByText('Choose', { exact: true }).click();
    await ada.getByTestId('template-kit-gallery').getByRole('button', { name: 'Journal', exact: true }).click();
    await ada.getByTestId('template-kit-use').click();
    await written('Wine list', 'journal');
  }, 120_000);
});

describe('every design, in all its colours and typefaces', () => {
  const line =
    'We counted the boats every morning before the fog had gone, and wrote their names into the book.';
  const title = 'Responsibilities for the Hafenverwaltungsgesellschaft and its partners';
  // Little text for each kind of slide. These are for the test of colours, where the ground behind
  // the words matters and not their length.
  const few = [
    { role: 'cover', title: 'Fair', kicker: 'Plan', texts: ['In May'] },
    { role: 'section', title: 'Who', kicker: 'One', texts: ['All'] },
    { title: 'Two', kicker: 'One', texts: ['a\nb', 'c'] },
    { title: 'Go', texts: [] },
    { role: 'closing', title: 'Thanks', kicker: 'End', texts: ['Bye'] },
  ];
  const many = [
    { role: 'cover', title, kicker: 'Department for harbours', texts: [line] },
    { role: 'section', title, kicker: 'Part one', texts: [line] },
    { title, kicker: 'Part one', texts: [] },
    ...[9, 5, 4, 3].map((count, at) => ({
      title,
      kicker: 'Part one',
      texts: Array(at + 1).fill(Array(count).fill(line).join('\n')),
    })),
    ...[1, 2, 3, 4].map((count) => ({ title: 'Why', texts: Array(count).fill('Sun and wind') })),
    { role: 'closing', title, texts: [line] },
  ];
  let browser: Browser;
  let view: Page;
  // The route below answers with whatever this holds at that moment, so it must be set before the
  // page is opened.
  let html = '';

  beforeAll(async () => {
    browser = await chromium.launch(TEST_BROWSER);
    view = await browser.newPage({ viewport: { width: 800, height: 600 } });
    // No request leaves the computer: the host is made up. Paths under `/static/` come from the
    // built files, so fonts and styles load as from a server, and every other path gives `html`.
    await view.route('http://kit.test/**', (route) => {
      const { pathname } = new URL(route.request().url());
      return pathname.startsWith('/static/')
        ? route.fulfill({ path: join(DIST, pathname) })
        : route.fulfill({ contentType: 'text/html', body: html });
    });
  });
  afterAll(() => browser.close());

  async function show(kit: ShippedKit, choice: ThemeChoice, slides: object[]): Promise<void> {
    const { html: deck } = kitStartPage(themedSeed(kit, choice), { face: 'presentation', deck: { slides } });
    // The player would show one slide at a time.
    html = deck.replace(/<script\b.*?<\/script>/, '');
    await view.goto('http://kit.test/');
    // Letters of a fallback font have other widths, so measuring before the fonts are there would
    // give wrong edges.
    await view.evaluate(() => document.fonts.ready);
  }

  test.each(SHIPPED_SLUGS)(
    'no words leave a slide of %s',
    async (slug) => {
      const kit = (await shippedKit(slug))!;
      // Typefaces move words and colours don't, so the long texts are laid out once for each
      // typeface and in no other combination.
      for (const { id } of themeOptions(kit).fonts) {
        await show(kit, { font: id }, many);
        // The list of findings is compared with an empty one, so a failure prints them all, with
        // the typeface as its message.
        expect(await view.evaluate(textBeyondBoxes), id).toEqual([]);
      }
    },
    60_000,
  );

  test.each(SHIPPED_SLUGS)(
    'all words of %s can be read',
    async (slug) => {
      const kit = (await shippedKit(slug))!;
      // Next to the kit's own colours come two that somebody could type in, one very bright and
      // one very dark, as a ground can be hard to write on at either end.
      for (const colour of [...themeOptions(kit).colours.map(({ id }) => id), '#ffe900', '#30105a']) {
        await show(kit, { colour }, few);
        // The order matters: the colours of the words are read first, since the style added next
        // makes them all transparent. The picture then shows the bare ground, without list
        // markers, at the places just measured.
        const places = await view.evaluate(writtenPlaces);
        await view.addStyleTag({
          content: '* { color: transparent !important; } ::marker { content: none !important; }',
        });
        const picture = (await view.screenshot({ fullPage: true })).toString('base64');
        expect(await view.evaluate(hardToRead, { places, picture }), colour).toEqual([]);
      }
    },
    60_000,
  );

  test.each(SHIPPED_SLUGS)(
    'everybody can read a web page of %s',
    async (slug) => {
      const kit = (await shippedKit(slug))!;
      for (const colour of ['default', themeOptions(kit).colours.at(-1)!.id, '#ffe900']) {
        html = await kitPreview(kit, 'webpage', join(DIST, 'static'), { colour });
        await view.goto('http://kit.test/');
        // Running the source in the page sets `window.axe`, which `brokenRules` calls. Each `goto`
        // clears it, so it is run again for each colour.
        await view.evaluate(axe.source);
        expect(await view.evaluate(brokenRules), colour).toEqual([]);
      }
      // At a width of 320 the document must not be wider than the window, or one would have to
      // scroll sideways. The page is shared by all designs, so its size is put back for the next
      // one.
      await view.setViewportSize({ width: 320, height: 600 });
      expect(await view.evaluate(() => document.documentElement.scrollWidth)).toBe(320);
      await view.setViewportSize({ width: 800, height: 600 });
    },
    60_000,
  );
});

/**
 * Playwright sends this function to the page as text, like the three below it, so it can use the
 * page's globals and its argument but nothing from this module. It gives one line for each element
 * that breaks a rule.
 */
async function brokenRules(): Promise<string[]> {
  const { violations } = await (window as unknown as { axe: typeof axe }).axe.run(document, {
    runOnly: ['wcag2a', 'wcag2aa'],
  });
  return violations.flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html.slice(0, 120)}`));
}

/** The lines of text on the slides, with the colour that each is written in. */
function writtenPlaces() {
  const pixel = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
  return [...document.querySelectorAll('[data-lumivex-box] :is(h1, h2, p, li)')].map((el) => {
    // A canvas takes any CSS colour and gives back bytes, so the colour needs no parsing, whatever
    // notation the browser reports it in.
    pixel.fillStyle = getComputedStyle(el).color;
    pixel.fillRect(0, 0, 1, 1);
    // A range fits closely around the text. The box of the element can be far wider, and the
    // points would then be measured beside the words.
    const range = document.createRange();
    range.selectNodeContents(el);
    const { x, y, width, height } = range.getBoundingClientRect();
    const ink = [...pixel.getImageData(0, 0, 1, 1).data.slice(0, 3)];
    // The picture covers the whole page, so the distance already scrolled is added to count from
    // its top.
    return { words: el.textContent, ink, x, y: y + scrollY, width, height };
  });
}

/** `picture` shows the slides without their words. */
async function hardToRead(drawn: {
  places: ReturnType<typeof writtenPlaces>;
  picture: string;
}): Promise<string[]> {
  const image = await createImageBitmap(await (await fetch(`data:image/png;base64,${drawn.picture}`)).blob());
  const canvas = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
  canvas.drawImage(image, 0, 0);
  // Relative luminance as WCAG defines it. The sum starts at 0.05 because the contrast formula
  // adds that to both sides: white gives 1.05 and black 0.05, a ratio of 21.
  const light = (colour: number[]) =>
    colour.reduce((sum, part, at) => {
      const value = part / 255;
      const linear = value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
      return sum + linear * [0.2126, 0.7152, 0.0722][at]!;
    }, 0.05);
  return drawn.places.flatMap(({ words, ink, x, y, width, height }) => {
    // Five points along the middle height: for a text at x 100 that is 200 wide, they are 120,
    // 160, 200, 240 and 280. The worst counts, so a ground that changes under a line is noticed.
    const ratios = [0.1, 0.3, 0.5, 0.7, 0.9].map((way) => {
      const under = [...canvas.getImageData(x + width * way, y + height / 2, 1, 1).data.slice(0, 3)];
      // Sorted by light, the brighter one is always divided by the darker, so it makes no
      // difference which of them is the ink.
      const [dark, bright] = [light(ink), light(under)].sort((a, b) => a - b);
      return bright! / dark!;
    });
    // WCAG asks for 4.5 at level AA for text of normal size, and larger letters get no allowance
    // here. Grey #777777 on white comes to 4.48 and is reported.
    return Math.min(...ratios) < 4.5 ? [`${words}: ${Math.min(...ratios).toFixed(2)}`] : [];
  });
}

/** The lines of a box may reach a little over it: letters are higher than tight lines are. */
function textBeyondBoxes(): string[] {
  const boxes = [...document.querySelectorAll<HTMLElement>('[data-lumivex-box]')];
  return boxes.flatMap((el) => {
    const range = document.createRange();
    range.selectNodeContents(el);
    const [text, own] = [range.getBoundingClientRect(), el.getBoundingClientRect()];
    // Taken from the first heading, paragraph or item in the box. Each box needs one, or this
    // throws.
    const size = Number.parseFloat(getComputedStyle(el.querySelector('h1, h2, p, li')!).fontSize);
    // Each difference is positive where the text sticks out of its box, and the largest counts.
    // The left edge isn't measured.
    const far = Math.max(text.bottom - own.bottom, own.top - text.top, text.right - own.right);
    // A quarter of the letter size is allowed: 10px for letters of 40px. Text that ends at 512 in
    // a box that ends at 500 is 12px over, and is reported.
    return far > size * 0.25 ? [`${el.className} ${Math.round(far)}px: ${el.textContent!.slice(0, 30)}`] : [];
  });
}
