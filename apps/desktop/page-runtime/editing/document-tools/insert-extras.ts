/** Starts the small tools of documents that follow the page: chips with options, watermarks, sources, and tasks. */
import { whenParsed } from '../../core/hygiene/page-watch.ts';
import { defineToolCss } from '../../core/tool-kit/tool-styles.ts';
import { armChoiceChips, CHIP_CARD, CHIP_CARD_CSS } from './choice-chips.ts';
import { installCitations } from './citations.ts';
import { installTasks } from './tasks.ts';
import { installWatermarks } from './watermarks.ts';

export function initDocInsertExtras(): void {
  if (started) return;
  started = true;
  installWatermarks();
  installCitations();
  installTasks();
  whenParsed(armChoiceChips);
  // Nobody presses a chip before the page has answered its first click, and a card that opens earlier brings them along.
  setTimeout(() => {
    try {
      defineToolCss(CHIP_CARD, CHIP_CARD_CSS);
    } catch (error) {
      console.warn('[chips] card styles not added', String(error).slice(0, 120));
    }
  });
}

let started = false;
