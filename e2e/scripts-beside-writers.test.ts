// Two people write at once in pages whose scripts put elements around words, fill lists and take paragraphs elsewhere. Each word stands
// once, for both and in the file, and nothing that was drawn is saved.
import { readFileSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleService, startSampleService } from './sample-service.ts';

let service: SampleService;
beforeAll(async () => {
  service = await startSampleService();
}, 60_000);
afterAll(() => service?.end());

/** Any page, in which nothing is open for writing yet. */
async function pageFrame(page: Page, line = 'p') {
  // Goes from the iframe element to the frame behind it. Its second line (index 1) is awaited, as
  // each sample page has at least two.
  const element = await page.locator('iframe[src*="mode=edit"]').elementHandle();
  const frame = (await element!.contentFrame())!;
  await frame.locator(line).nth(1).waitFor();
  return frame;
}

const ALL = `for (const p of document.querySelectorAll('p'))`;

// In a replacement, $& is what was matched. 'Last words' thus puts a mark element around 'fair' in
// the first line and 'wall' in the second. Backslashes are doubled because a template literal
// would swallow a single one.
test.each([
  ['Terms', `${ALL} p.innerHTML = p.innerHTML.replace(/harbour/, '<a class="term">$&</a>');`],
  ['Last words', `${ALL} p.innerHTML = p.innerHTML.replace(/\\w+$/, '<mark>$&</mark>');`],
  ['Each word', `${ALL} p.innerHTML = p.innerHTML.replace(/\\w+/g, '<span>$&</span>');`],
  ['Cards', `${ALL} { const card = document.createElement('div'); p.replaceWith(card); card.append(p); }`],
  [
    'A note',
    `const note = document.createElement('p'); note.textContent = 'drawn'; document.body.append(note); document.currentScript.remove();`,
  ],
])(
  '%s: whoever writes there together loses no word, and saves none of the script’s',
  async (name, script) => {
    const path = `harbour/Spring fair/${name}.html`;
    // The script stands after the section, so both paragraphs exist when it runs, and the file can
    // be cut at its tag further down.
    const page = (lines: string) => `<section>\n${lines}\n</section>\n<script>${script}</script>\n`;
    writeFileSync(
      service.fileOf(path),
      `<!doctype html>\n<html>\n<head>\n<title>${name}</title>\n</head>\n<body>\n${page('<p>The harbour fair</p>\n<p>At the harbour wall</p>')}</body>\n</html>\n`,
    );
    const people = await Promise.all(['ada', 'ben'].map((person) => service.open(person, `/app/${path}`)));
    const frames = await Promise.all(people.map((page) => pageFrame(page)));
    // The index picks both the person and the paragraph: Ada writes in the first, Ben in the
    // second. Pauses of 60 ms stretch her 22 characters to about 1.3 seconds, so that the two
    // overlap. End comes before typing, as the double click selects a word that would be replaced.
    const write = async (at: number, words: string) => {
      await frames[at]!.locator('p').nth(at).dblclick();
      await frames[at]!.locator('[contenteditable="true"]').first().waitFor();
      await people[at]!.keyboard.press('End');
      await people[at]!.keyboard.type(words, { delay: 60 });
    };
    await Promise.all([write(0, ' opens early this year'), write(1, ' we meet again')]);
    const both = ['The harbour fair opens early this year', 'At the harbour wall we meet again'];
    // The added note is a third paragraph in both windows, but must not reach the file.
    const isDrawn = name === 'A note' ? ['drawn'] : [];
    for (const frame of frames)
      await expect
        .poll(async () => (await frame.locator('p').allTextContents()).map((line) => line.trim()), {
          timeout: 20_000,
        })
        .toEqual([...both, ...isDrawn]);
    // Brings the file down to what was written: the rest of the body tag, data attributes, a
    // non-breaking space before a tag, and everything from the script on are left out.
    const saved = () =>
      readFileSync(service.fileOf(path), 'utf8')
        .split('<body')[1]!
        .replace(/^[^>]*>| data-[\w-]+="[^"]*"|&nbsp;(?=<)/g, '')
        .split('<script>')[0]!
        .trim();
    // The section is compared as a whole, so a leftover a, mark, span or div fails here.
    await expect
      .poll(saved, { timeout: 20_000 })
      .toBe(`<section>\n${both.map((line) => `<p>${line}</p>`).join('\n')}\n</section>`);
    await Promise.all(people.map((person) => person.close()));
  },
  120_000,
);

// None of these changes a word, only where the lines stand on the screen. 'In two columns' moves
// those at odd indexes, Chairs and Benches, to a second list that starts empty.
test.each([
  ['The other way round', `list.append(...lines.reverse());`],
  ['By their letters', `list.append(...lines.sort((a, b) => a.textContent.localeCompare(b.textContent)));`],
  [
    'In two columns',
    `const other = list.cloneNode(); list.after(other); other.append(...lines.filter((_, at) => at % 2));`,
  ],
])(
  '%s: lines that two people add to a list stand behind those where they were written',
  async (name, script) => {
    const path = `harbour/Spring fair/${name}.html`;
    const lines = ['Tables', 'Chairs', 'Lamps', 'Benches'];
    const list = lines.map((line) => `<li>${line}</li>`).join('\n');
    // The script declares list and lines before the case's statement, which uses both.
    writeFileSync(
      service.fileOf(path),
      `<!doctype html>\n<html>\n<head>\n<title>${name}</title>\n</head>\n<body>\n<ul>\n${list}\n</ul>\n<script>const list = document.querySelector('ul'), lines = [...list.children];\n${script}</script>\n</body>\n</html>\n`,
    );
    const people = await Promise.all(['ada', 'ben'].map((person) => service.open(person, `/app/${path}`)));
    const frames = await Promise.all(people.map((page) => pageFrame(page, 'li')));
    // Finds the line by its text, because the scripts have changed the order. Enter begins a new
    // line for each entry.
    const add = async (at: number, line: string, words: string[]) => {
      await frames[at]!.locator('li', { hasText: line }).dblclick();
      await frames[at]!.locator('[contenteditable="true"]').first().waitFor();
      await people[at]!.keyboard.press('End');
      for (const word of words) {
        await people[at]!.keyboard.press('Enter');
        await people[at]!.keyboard.type(word, { delay: 60 });
      }
    };
    await Promise.all([
      add(0, 'Chairs', ['Six from the club', 'Ten from the school']),
      add(1, 'Lamps', ['With long wires']),
    ]);
    // The order of the file as it was written, with each new line behind the one it was typed
    // after, wherever the script shows them.
    const all = [
      'Tables',
      'Chairs',
      'Six from the club',
      'Ten from the school',
      'Lamps',
      'With long wires',
      'Benches',
    ];
    const saved = () =>
      Array.from(readFileSync(service.fileOf(path), 'utf8').matchAll(/<li[^>]*>([^<]*)/g), ([, line]) =>
        line!.trim(),
      );
    await expect.poll(saved, { timeout: 20_000 }).toEqual(all);
    // Sorted on both sides, since each script shows the lines in another order: here only a lost,
    // doubled or broken line counts.
    for (const frame of frames)
      await expect
        .poll(async () => (await frame.locator('li').allTextContents()).map((line) => line.trim()).sort(), {
          timeout: 20_000,
        })
        .toEqual(all.toSorted());
    await Promise.all(people.map((person) => person.close()));
  },
  120_000,
);
