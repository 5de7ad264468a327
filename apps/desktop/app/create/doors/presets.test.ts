/*
 * Checks the fields that the panel opens with for each door. The same typed text goes into all
 * cases, and only the plain pictures door here keeps it.
 */
import { expect, test } from 'vitest';
import { aiDoorPreset } from './presets.ts';

const typed = { initialPrompt: 'a red boat' };

// "constructor" is a name that plain objects inherit; it must not pass for a door.
test.each([
  ['deck-ai', { initialPrompt: '', visualFormat: 'presentation', offerDesign: true }],
  ['form-ai', { initialPrompt: '', contentIntent: 'form', offerDesign: true }],
  ['images-ai', { initialPrompt: 'a red boat', contentIntent: 'images' }],
  ['infographic-ai', { initialPrompt: '', contentIntent: 'images', imageSubtype: 'infographic' }],
  ['sheet-ai', null],
  ['constructor', null],
])('%s opens the panel with its own fields', (door, preset) => {
  expect(aiDoorPreset(door, typed)).toEqual(preset);
});
