/*
 * Runs markup through `travellingMarkup` in a browser, once with addresses that must become whole
 * and once with markup that must come back unchanged.
 */
import { expect, test } from 'vitest';
import { travellingMarkup } from './travelling-media.ts';

const FOLDER = 'http://d-1.lxlocal.localhost:5/api/v1/preview/w/Talks/';

test('pictures, films, sounds and backgrounds that are copied name their files wholly; all else stays', () => {
  // The page lies in `Talk/`, so `media/a.mp4` gains that folder, `../b.png` climbs out of it, and
  // the query drops away.
  const copied = (markup: string) => travellingMarkup(markup, `${FOLDER}Talk/index.html?mode=edit`);
  expect(
    copied(
      '<video src="media/a.mp4" poster="../b.png"><source src="media/a.webm"></video><audio src="media/c.mp3"></audio>' +
        '<img src="media/d.png" srcset="media/d.png 1x, media/e.png 2x"><p style="color: red; background: url(\'media/f.png\')">x</p>',
    ),
  ).toBe(
    `<video src="${FOLDER}Talk/media/a.mp4" poster="${FOLDER}b.png"><source src="${FOLDER}Talk/media/a.webm"></video><audio src="${FOLDER}Talk/media/c.mp3"></audio>` +
      `<img src="${FOLDER}Talk/media/d.png" srcset="${FOLDER}Talk/media/d.png 1x, ${FOLDER}Talk/media/e.png 2x"><p style="color: red; background: url('${FOLDER}Talk/media/f.png')">x</p>`,
  );
  // The commas inside `w_3,h_2` must not split an address. The link stays relative because only
  // media elements and styles are read.
  const same =
    '<a href="next.html">x</a><img srcset="https://x.test/w_3,h_2/a.png 1x,https://x.test/w_6,h_4/a.png 2x"><img src="data:,x"><img src="https://x.test/a.png"><svg><path fill="url(#a)"></path></svg><p style="fill: url(#a)"></p>';
  expect(copied(same)).toBe(same);
});
