import { expect, test } from 'vitest';
import { deriveHandleSlug, HANDLE_SLUG_MAX, validateDisplayName } from './display-name.ts';

test.each([
  [null, 'required'],
  ['   ', 'required'],
  ['x'.repeat(81), 'too-long'],
  ['…!', 'invalid-format'],
  ['Ada <b>', 'invalid-format'],
  ['Ada\u202eadA', 'invalid-format'],
  ['Ada\nB', 'invalid-format'],
  [' 陳大文 ', undefined],
  ['Zoë O’Neil-Smith Jr.', undefined],
])('the name %j has the problem %s', (name, code) => {
  const checked = validateDisplayName(name);
  expect(checked.ok ? undefined : checked.code).toBe(code);
  if (checked.ok) expect(checked.value).toBe(name!.trim());
});

test.each([
  ['Søren Ångström', 'soren-angstrom'],
  ['  --Zoë__O’Neil ', 'zoe-o-neil'],
  ['ﬁne Ⅳ', 'fine-iv'],
  ['陳大文', 'user'],
  [undefined, 'user'],
  [`${'a'.repeat(HANDLE_SLUG_MAX - 1)} b`, 'a'.repeat(HANDLE_SLUG_MAX - 1)],
])('%s is at %s', (name, slug) => {
  expect(deriveHandleSlug(name)).toBe(slug);
});
