import { expect, test } from 'vitest';
import { meet } from '../test-people.ts';

const box = (style: string) => `<p${style && ` style="${style}"`} data-lumivex-ele-id="a">Box</p>`;

// What the box is like, what Ben makes of it while he is cut off, what Ada has made of it meanwhile, and what both see then.
test.each([
  [
    'left: 1px; top: 2px;',
    'left: 30px; top: 40px;',
    'left: 1px; top: 2px; color: red;',
    'left: 30px; top: 40px; color: red;',
  ],
  ['left: 1px; top: 2px;', 'left: 30px; top: 2px;', 'left: 5px; top: 9px;', 'left: 5px; top: 9px;'],
  ['color: red; top: 2px', 'top: 2px', 'color: red; top: 9px', 'top: 9px'],
  [
    '',
    'color: red',
    'background: url(data:image/png;base64,x)',
    'background: url(data:image/png;base64,x); color: red',
  ],
])('a box with the style "%s" that is given "%s" and "%s" has "%s"', (was, bens, adas, both) => {
  const { people, exchange, cutOff, comeBack, shared } = meet(['ada', 'ben'], box(was));
  const [ada, ben] = people as [(typeof people)[0], (typeof people)[0]];
  cutOff(ben);
  ben.write(box(bens));
  ada.write(box(adas));
  exchange();
  comeBack(ben);
  exchange();
  expect([shared(), ada.page, ben.page]).toEqual(Array(3).fill(box(both)));
});
