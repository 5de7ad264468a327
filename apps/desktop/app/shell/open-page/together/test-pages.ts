// For tests: pages that hold a table, pictures with captions, suggestions and notes, or a form, and what people do with these while
// others write there.
import type { Story, StoryPage, Turn } from './test-stories.ts';

/**
 * The picture is held in the address itself, so no page has to load anything for it.
 */
const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA=';

/**
 * `more` follows the tag's name directly, so it must begin with a space. `inner` is built before
 * the id is taken, so what is inside has the lower number: a paragraph `e7` in a `div` that gets
 * `e8`.
 */
function element(story: Story, tag: string, inner: string, more = ''): string {
  return `<${tag}${more} data-lumivex-ele-id="e${story.nextId++}">${inner}</${tag}>`;
}

/**
 * The number is drawn anew for each call that gives none. A call that gives one draws nothing for
 * it.
 */
const words = (story: Story, count = 1 + story.random(3)) =>
  Array.from({ length: count }, () => story.newWord('base')).join(' ');
const paragraph = (story: Story) => element(story, 'p', words(story));

const all = (root: ParentNode, selector: string) => [...root.querySelectorAll<HTMLElement>(selector)];
/**
 * Only for elements that have an id; any other would give a selector for the id `null`.
 */
const at = (el: Element) => `[data-lumivex-ele-id="${el.getAttribute('data-lumivex-ele-id')}"]`;

function changeTable({ writer, story, taking, catching }: Turn, commands: readonly string[]): void {
  const cells = all(writer.page.document, 'td');
  const command = story.pick(commands);
  const cell = cells.length ? story.pick(cells) : null;
  const table = cell?.closest('table');
  if (!cell || !table) return;
  // Without its last row or column, a table goes.
  if (command === 'deleteRow' && table.rows.length < 3) return;
  // The same limit as for rows: of three columns one may go. It is measured on the writer's own
  // page, so what others delete at the same moment is not in it.
  if (command === 'deleteColumn' && cell.parentElement!.childElementCount < 3) return;
  // Called before the command is sent, while the table still stands as it was, and with the whole
  // table, not just the row or column that goes.
  if (command.startsWith('delete')) catching(table);
  taking(`${command} at ${at(cell)}`, () => writer.tell('toolbar:action', { command, target: at(cell) }));
}

function drag({ writer, story }: Turn, what: string, places: string): void {
  const { document } = writer.page;
  const [things, others] = [all(document, what), all(document, places)];
  if (!things.length || !others.length) return;
  const [thing, other] = [story.pick(things), story.pick(others)];
  const isBehind = story.random(2) === 1;
  story.note(writer, `drags ${at(thing)} ${isBehind ? 'behind' : 'before'} ${at(other)}`);
  // `contains` is also true for the element itself, so a field picked as its own goal is noted but
  // not moved. A figure is taken by its picture, a form's field, which has none, by itself.
  if (!thing.contains(other)) writer.drag(thing.querySelector('img') ?? thing, other, isBehind);
}

const OFTEN = { type: 10, undo: 2, rest: 2 };

/**
 * Each page builds its parts anew from the story's chance. `problemsOf` gives one text for each
 * thing that is broken, and an empty list if all is well.
 */
export const PAGES: Record<'table' | 'pictures' | 'suggestions' | 'form', StoryPage> = {
  table: {
    parts(story) {
      const row = () =>
        element(story, 'tr', [1, 2, 3].map(() => element(story, 'td', words(story, 1))).join(''));
      const table = element(story, 'table', element(story, 'tbody', [row(), row(), row()].join('\n')));
      return [paragraph(story), table, paragraph(story)];
    },
    blocks: 'p, td',
    often: OFTEN,
    acts: {
      insert: {
        often: 4,
        play: (turn) =>
          changeTable(turn, ['insertRowAbove', 'insertRowBelow', 'insertColumnLeft', 'insertColumnRight']),
      },
      takeOut: { often: 2, play: (turn) => changeTable(turn, ['deleteRow', 'deleteColumn']) },
    },
    problemsOf: (body) =>
      all(body, 'table').flatMap((table) => {
        // Rows that all have the same number of cells leave one number in the set. With rows of 3,
        // 3 and 4 it holds two, and the problem reads `rows of 3 and 4 cells`.
        const counts = new Set(all(table, 'tr').map((row) => row.childElementCount));
        return counts.size > 1 ? [`rows of ${[...counts].join(' and ')} cells`] : [];
      }),
  },
  pictures: {
    parts(story) {
      const picture = () => {
        const image = `<img alt="" width="80" height="40" src="${PICTURE}" data-lumivex-ele-id="e${story.nextId++}">`;
        const caption = element(story, 'figcaption', words(story, 2), ' data-lx-caption="figure"');
        return element(story, 'figure', image + caption);
      };
      return [paragraph(story), picture(), paragraph(story), picture(), paragraph(story)];
    },
    blocks: 'p, figcaption',
    often: { ...OFTEN, split: 1, delete: 1 },
    acts: { drag: { often: 4, play: (turn) => drag(turn, 'figure', '[data-lx-doc-tab] > p') } },
    problemsOf: (body) =>
      all(body, 'figure').flatMap((figure) => {
        // A figure without its caption or picture is allowed; two of either mean that two figures
        // have run into one.
        const [images, captions] = [all(figure, 'img').length, all(figure, 'figcaption').length];
        return images > 1 || captions > 1 ? [`${images} pictures and ${captions} captions in one figure`] : [];
      }),
  },
  suggestions: {
    parts(story) {
      const suggested = () => {
        // The number is only read here. It is `element` that moves it on, so the next suggestion
        // gets another.
        const mark = ` data-lx-suggestion="s${story.nextId}" data-lx-suggestion-by="base"`;
        return element(story, story.pick(['ins', 'del']), words(story, 1), mark);
      };
      const reviewed = () =>
        element(story, 'p', [words(story), suggested(), words(story), suggested()].join(' '));
      return [element(story, 'h2', words(story, 1)), reviewed(), paragraph(story), reviewed()];
    },
    blocks: 'p, h2',
    often: { ...OFTEN, split: 1 },
    acts: {
      resolve: {
        often: 5,
        play({ writer, story, taking, catching }) {
          const marks = all(writer.page.document, '[data-lx-suggestion]');
          if (!marks.length) return;
          const mark = story.pick(marks);
          const accept = story.random(2) === 1;
          // Text goes when an `ins` is rejected or a `del` is accepted, and only then is
          // `catching` called. For a rejected `ins`, true !== false; for an accepted one, true !==
          // true, and its words stay.
          if ((mark.localName === 'ins') !== accept) catching(mark);
          const value = JSON.stringify({ ids: [mark.dataset.lxSuggestion], accept });
          taking(`${accept ? 'accepts' : 'rejects'} ${mark.textContent}`, () =>
            writer.tell('toolbar:action', { command: 'docResolveSuggestions', value }),
          );
        },
      },
    },
    problemsOf: () => [],
  },
  form: {
    parts(story) {
      const field = () => {
        // The input and the group around it share this name, so that the field can be known by
        // either.
        const name = `f${story.nextId++}`;
        const answer = element(story, 'div', `<input name="${name}">`, ' class="veska-rune-form-input"');
        const more = ` class="veska-rune-form-group" style="padding: 6px" data-lx-field-id="${name}"`;
        return element(story, 'div', element(story, 'p', words(story, 2)) + answer, more);
      };
      const form = element(story, 'form', [field(), field(), field()].join('\n'));
      return [paragraph(story), form, paragraph(story)];
    },
    blocks: 'p',
    often: OFTEN,
    acts: {
      drag: {
        often: 4,
        play: (turn) => drag(turn, '.veska-rune-form-group', '.veska-rune-form-group'),
      },
    },
    // Counted over the whole body, so a field that a drag has lost or doubled shows, wherever it
    // ended up.
    problemsOf: (body) => (all(body, 'input').length === 3 ? [] : [`${all(body, 'input').length} fields`]),
  },
};
