/*
 * Checks the markup of boldLead, including a comma at the very start, which counts as none: the
 * whole sentence turns bold.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { boldLead } from './bold-lead.tsx';

test.each([
  ['Ben can ask, but only here', '<strong>Ben can ask</strong>, but only here'],
  ['小明可以问，但只在这里', '<strong>小明可以问</strong>，但只在这里'],
  ['Ben can ask', '<strong>Ben can ask</strong>'],
  [', odd', '<strong>, odd</strong>'],
])('%s', (sentence, drawn) => {
  expect(renderToStaticMarkup(boldLead(sentence))).toBe(drawn);
});
