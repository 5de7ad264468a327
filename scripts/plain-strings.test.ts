/*
 * Runs each snippet as it is and again after `withPlainStrings`, and compares the two values: the
 * spelling of a script may change, its result may not. The rewritten text must also be pure ASCII
 * and hold no end of a script.
 */
import { expect, test } from 'vitest';
import { withPlainStrings } from './plain-strings.ts';

test.each([
  ['a text', '`“Plan” for\\nÅse’s \\`team\\` 🎈`'],
  ['a text with values', `((name) => \`– \${\`né \${name}\`}…\`)(\`Åse\`)`],
  ['one that ends a script', '`<\\/script>` + `<\\/SCRIPT >`'],
  ['strings', `'it\\'s “two”' + "\\\\…" + '\\’'`],
  ['a pattern', '[`a\\\\–`.search(/\\\\–/), `x’`.search(/[\\’]/), `🎈`.replace(/^[🎈🎉]$/u, `–`)]'],
  ['what looks at how it is written', `((parts, more) => [parts.raw, more])\`\\\\n\${\`…\`}\\t\``],
])('%s stays what it is, in letters that a browser reads fast', (_, code) => {
  const plain = withPlainStrings(`answer = ${code}`);
  expect(plain).toMatch(/^[\0-\x7f]*$/);
  expect(plain).not.toMatch(/<\/script/i);
  const answerOf = (script: string) => new Function(`let answer; ${script}; return answer`)();
  expect(answerOf(plain)).toEqual(answerOf(`answer = ${code}`));
});
