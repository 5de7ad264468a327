/*
 * Checks how motion steps turn into effects on the shapes of a slide. `slideOf` writes markup from
 * a short notation, `namedShapes` finds the shapes in it, and `played` puts the resulting effects
 * into one line of text. The last test holds the table of effects against the list of those that a
 * deck can have.
 */
import { expect, test } from 'vitest';
import { MOTION_EFFECTS } from '#shared/motion/effects.ts';
import { EFFECTS } from './effects.ts';
import { motionImageName, motionTextName, namedShapes, slideEffects } from './slide-effects.ts';

/** Boxes of a slide as "picture, 0: 3 | 1: 1": each with its picture and its texts, by index and number of paragraphs. */
function slideOf(boxes: string): string {
  // The first shape gets 2, as on a real slide, where the group around the shapes has 1.
  let id = 1;
  const shape = (kind: string, name: string, inside = '') =>
    `<p:${kind}><p:nvPr><p:cNvPr id="${++id}" name="${name}"/></p:nvPr>${inside}</p:${kind}>`;
  return boxes
    .split(' | ')
    .map((box, k) =>
      box
        .split(', ')
        .map((part) => {
          // For "picture" both numbers are of no use, and the next line returns before they are
          // needed.
          const [index, paras] = part.split(': ').map(Number);
          if (part === 'picture') return shape('pic', motionImageName(k));
          // The index is the written one, not the position, so a case can leave a gap. The `a:pPr`
          // inside must not be counted as a paragraph.
          return shape('sp', motionTextName(k, index!), '<a:p><a:pPr/></a:p>'.repeat(paras!));
        })
        .join(''),
    )
    .join('');
}

/**
 * "click 3.1!" is shape 3, its second paragraph, on a click and with sound. With "picture, 0: 3"
 * the picture is shape 2 and joins the first paragraph; the others follow one by one. Paragraph 0
 * is falsy, hence the check with `in`.
 */
function played(anims: string[], boxes: string): string {
  const effects = slideEffects({ boxes: anims.map((anim, k) => ({ k, anim })) }, namedShapes(slideOf(boxes)));
  return effects
    .map(
      ({ start, target, sound }) =>
        `${start} ${target.spid}${'para' in target ? `.${target.para}` : ''}${sound ? '!' : ''}`,
    )
    .join(', ');
}

// Shapes are numbered from 2.
test.each([
  ['fade-in by-paragraph', 'picture, 0: 3', 'click 2, with 3.0, click 3.1, click 3.2'],
  ['fade-in by-paragraph after', 'picture, 0: 3', 'after 2, with 3.0, after 3.1, after 3.2'],
  ['fade-in by-paragraph with', '0: 3', 'with 2.0, after 2.1, after 2.2'],
  ['fade-in by-paragraph', '0: 1', 'click 2'],
  ['fade-in by-paragraph', '0: 1, 1: 2', 'click 2, click 3.0, click 3.1'],
  ['fade-in', 'picture, 0: 3', 'click 2, with 3'],
  ['fade-in sound:pop by-paragraph', 'picture, 0: 2', 'click 2!, with 3.0, click 3.1!'],
  ['fade-in', '1: 1, 2: 1', 'click 2, with 3'],
  ['fade-in', '0: 1, 2: 1', 'click 2'],
  ['fade-in; constructor; fade-out after', '0: 1', 'click 2, after 2'],
  ['fade-in', '7: 1', ''],
])('%s on a box with %s', (anim, boxes, effects) => {
  expect(played([anim], boxes)).toBe(effects);
});

// The boxes hold shapes 2, 3 and 4. Step #1 is in the second box, so shape 3 begins, and the step
// without a number comes last.
test('numbered steps come first, whatever box they are in', () => {
  expect(played(['fade-in #2', 'fade-in #1', 'fade-in'], '0: 1 | 0: 1 | 0: 1')).toBe(
    'click 3, click 2, click 4',
  );
});

// The later picture replaces id 2 by 8 but keeps its place in the map, so it is still listed
// first.
test('only shapes of moving boxes are found, the last of each name', () => {
  const other = '<p:sp><p:cNvPr id="9" name="Text 1"/></p:sp>';
  const again = `<p:pic><p:cNvPr id="8" name="${motionImageName(0)}"/></p:pic>`;
  expect([...namedShapes(slideOf('picture, 0: 2') + other + again)]).toEqual([
    [motionImageName(0), { id: 8, paras: 0, isText: false }],
    [motionTextName(0, 0), { id: 3, paras: 2, isText: true }],
  ]);
});

// `slideEffects` passes over a step whose effect has no entry, without an error, so a forgotten
// one would show only here.
test('every effect that a deck can have is written', () => {
  expect(Object.keys(EFFECTS).sort()).toEqual(MOTION_EFFECTS.map(({ id }) => id).sort());
});
