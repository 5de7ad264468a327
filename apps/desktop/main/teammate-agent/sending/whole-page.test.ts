/*
 * Builds a folder with a page, a logo and a photographed card, then writes the page's copy twice
 * to the same place, once unseen and once seen. Only the logo may be embedded in the first; both
 * pictures are in the second.
 */
import { copyFileSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import type { AgentCore } from '../agent-core.ts';
import { writeWholePage } from './whole-page.ts';

const CARD = 'apps/service/partners/contractors/sample/card-ben.jpg';

test('a page that goes before anybody has looked at it takes along its logo, and no picture of a card', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'whole-page-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  copyFileSync(CARD, join(folder, 'card.jpg'));
  const logo = Buffer.alloc(9000);
  // Signature, length and "IHDR" fill bytes 0 to 15; a PNG's width and height follow at 16 and 20,
  // here 600 by 140.
  logo.write('\x89PNG\r\n\x1a\n\0\0\0\rIHDR', 'latin1');
  logo.writeUInt32BE(600, 16);
  logo.writeUInt32BE(140, 20);
  writeFileSync(join(folder, 'logo.png'), logo);
  const path = join(folder, 'page.html');
  writeFileSync(path, '<img src="logo.png"><img src="card.jpg">');
  const core = {
    desk: { workspace: { folder, takingAlong: () => async () => true } },
  } as unknown as AgentCore;
  const place = join(folder, 'out', 'copy.html');
  const write = async (isSeen: boolean) => {
    // An empty `sha256` skips the comparison with the page as it was chosen.
    const whole = await writeWholePage(core, { path, sha256: '' }, { place, isSeen });
    return [whole?.leftOut, readFileSync(place, 'utf8').match(/data:image\/\w+/g)];
  };
  expect(await write(false)).toEqual([['card.jpg'], ['data:image/png']]);
  // Addresses stand in the page's order, whichever picture is smaller.
  expect(await write(true)).toEqual([[], ['data:image/png', 'data:image/jpeg']]);
});
