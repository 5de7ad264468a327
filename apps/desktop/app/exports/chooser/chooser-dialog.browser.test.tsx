/*
 * Renders the export dialog with a real chooser and counts the note on open suggestions after a
 * format is clicked. The note depends on both the page and the format: an insertion without a
 * suggestion id gives none, nor does plain text.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { showsSuggestions } from '../open-suggestions.ts';
import { ExportChooserScreen } from './chooser-dialog.tsx';
import { createChooser } from './chooser-state.ts';
import { offeredFormats } from './format-options.ts';

test.each([
  [`<p>Tides <ins ${SUGGESTION_ATTRS.id}="a">come</ins></p>`, 'pdf', 1],
  [`<p>Tides <ins ${SUGGESTION_ATTRS.id}="a">come</ins></p>`, 'txt', 0],
  ['<p>Tides <ins>come</ins></p>', 'pdf', 0],
])('whoever exports %s as %s reads as often that suggestions go along: %i', async (html, chosen, times) => {
  const about = createChooser({
    ...offeredFormats('doc', t),
    // Asked again for the newly selected format, so the click alone must bring the note or leave
    // it out.
    noteOn: (format) => (showsSuggestions(html, format) ? t('export.openSuggestions') : null),
  });
  const screen = await render(<ExportChooserScreen about={about} onClose={() => {}} />);
  await screen.getByTestId(`export-${chosen}`).click();
  expect(screen.getByText(/^Suggestions that are still open go along/).elements()).toHaveLength(times);
});
