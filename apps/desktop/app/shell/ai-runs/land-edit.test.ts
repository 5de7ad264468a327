import { expect, test, vi } from 'vitest';
import { landEdit } from './land-edit.ts';

test('rows that a person and an AI have added to a sheet that isn’t open both stay', async () => {
  const sheet = (...rows: string[]) => {
    const written = rows.map((words, at) => {
      const cells = words.split('|').map((word, c) => `<td data-lumivex-ele-id="t-${at}-${c}">${word}</td>`);
      return `<tr data-lumivex-ele-id="t-${at}">${cells.join('')}</tr>`;
    });
    return `<section data-lx-sheet-tab=""><table data-lumivex-ele-id="t" data-lx-grid=""><tbody>${written.join('\n')}</tbody></table></section>`;
  };
  let content = sheet('name|1', 'fig|2');
  const veskarune = {
    readFile: async () => ({ success: true, content }),
    writeFile: async (_path: string, text: string) => {
      content = text;
      return { success: true };
    },
  };
  vi.stubGlobal('window', { veskarune });
  expect(await landEdit('ws/fruit.html', sheet('name|1'), sheet('name|1', 'plum|3'))).toBeNull();
  const rows = Array.from(content.matchAll(/<tr.*?<\/tr>/g), ([row]) =>
    row.replace(/(?:<[^>]*>)+/g, ' ').trim(),
  );
  expect(rows).toEqual(['name 1', 'fig 2', 'plum 3']);
  expect(new Set(content.match(/<tr[^>]*>/g)).size).toBe(3);
});

test('a change lands in a page in which somebody else goes on typing', async () => {
  const page = (first: string, last: string) => `<body><p>${first}</p>\n<p>Between.</p>\n<p>${last}</p></body>`;
  const words = 'See you at ten on Friday, and bring the papers.';
  let typed = 0;
  const content = () => page('Hello.', words.slice(0, typed));
  let landed = '';
  const veskarune = {
    readFile: async () => ({ success: true, content: content(), revision: String(typed) }),
    writeFile: async (_path: string, text: string, revision: string) => {
      // The next letter has come meanwhile, until they stop to think.
      if (typed < 12) typed++;
      if (revision !== String(typed)) return { success: false, status: 409 };
      landed = text;
      return { success: true };
    },
  };
  vi.stubGlobal('window', { veskarune });
  expect(await landEdit('ws/plan.html', page('Hello.', ''), page('Good morning.', ''))).toBeNull();
  expect(landed).toBe(page('Good morning.', words.slice(0, 12)));
});
