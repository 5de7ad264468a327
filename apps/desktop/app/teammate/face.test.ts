import { expect, test } from 'vitest';
import { initialOf } from './face.tsx';

test('a team without a picture has a whole letter', () => {
  expect(['  ', ' émile', '𝒜da'].map(initialOf)).toEqual(['·', 'É', '𝒜']);
});
