import { afterEach, expect, test } from 'vitest';
import { FRAME_LANGUAGE_KEY } from '#shared/frame/frame-language.ts';
import { suggestFunctions, suggestRanges } from '#shared/sheets/formula/suggestions.ts';
import { setToolStrings } from '../../core/tool-kit/tool-strings.ts';
import { hideSuggestions, showSuggestions } from './suggestion-list.ts';

afterEach(() => {
  hideSuggestions();
  setToolStrings({ [FRAME_LANGUAGE_KEY]: 'en' });
});

test('what is offered for a formula is explained in the person’s language, or not at all', () => {
  const shown = (items: ReturnType<typeof suggestFunctions>) => {
    showSuggestions(new DOMRect(), items, () => {});
    return document.querySelector('[role="option"][aria-selected="true"]')?.textContent;
  };
  const above = suggestRanges({ text: [['Amount'], ['1,50'], ['2'], ['']] }, 3, 0);
  expect([shown(suggestFunctions('=ma')), shown(above)]).toEqual([
    'MAXThe largest number',
    'A2:A3The 2 values above',
  ]);
  setToolStrings({ [FRAME_LANGUAGE_KEY]: 'de', 'sheetBar.function.MAX': 'Die größte Zahl' });
  expect([shown(suggestFunctions('=ma')), shown(above)]).toEqual(['MAXDie größte Zahl', 'A2:A3']);
});
