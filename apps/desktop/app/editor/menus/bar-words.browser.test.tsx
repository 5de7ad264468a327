/*
 * Renders a real bar at a given width and searches its controls by everyday words. barItems reads
 * the controls from the DOM, and searchMenus ranks them; only the best hit counts. In a narrow
 * window, that has to be the button "More".
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { I18nProvider } from '../../core/words/provider.tsx';
import { DocFormatBar } from '../../toolbars/document/doc-format-bar.tsx';
import { SheetBar } from '../sheet/sheet-bar.tsx';
import type { DeskPage } from '../shell-frame/desk-page.ts';
import { barItems, NAMED_BAR_ATTR } from './bar-items.ts';
import { searchMenus } from './menu-item.ts';

const PAGE = { isPaged: false, readText: () => '', act() {} } as unknown as DeskPage;

test.each([
  ['a document', 1200, 'line spacing', 'Spacing and columns'],
  ['a document', 1200, 'font size', 'Size (pt)'],
  ['a document', 1200, 'text colour', 'Colour'],
  ['a document', 1200, 'text color', 'Colour'],
  ['a document in a narrow window', 200, 'line spacing', 'More'],
  ['a document in a narrow window', 200, 'font size', 'More'],
  ['a sheet', 1200, 'currency', 'Numbers'],
  ['a sheet', 1200, 'average', 'Functions'],
])('over %s (%i pixels), people who look for “%s” find “%s”', async (what, width, query, name) => {
  const bar = what === 'a sheet' ? <SheetBar send={() => {}} /> : <DocFormatBar page={PAGE} />;
  // barItems finds controls only inside an element with this attribute, so the wrapper has to
  // carry it.
  await render(
    <I18nProvider>
      <div {...{ [NAMED_BAR_ATTR]: '' }} style={{ display: 'flex', width }}>
        {bar}
      </div>
    </I18nProvider>,
  );
  // With no menus given, no label is skipped as known already.
  await expect.poll(() => searchMenus(barItems([]), query)[0]?.label).toBe(name);
});
