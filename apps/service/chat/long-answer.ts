// Answers that show all that an answer can hold, and what it must not do.

const SECTION = (name: string, n: number) => `## ${n}. ${name}

The pier is **ours from Friday noon**. Whoever brings a van comes by the *crane shed*, unloads, and leaves by ten; the [plan of the harbour](https://example.org/harbour) shows where to turn.

- Tents stand with their backs to the water
  - two lines each, and a weight on every corner
- The coffee machine has a line of its own
- \`Saturday, 20:00\`: the last visitors leave

| What | Each | Number | Cost |
|:-----|-----:|-------:|-----:|
| Tents | 180 € | ${n + 3} | ${180 * (n + 3)} € |
| Tables | 12 € | ${4 * n + 8} | ${12 * (4 * n + 8)} € |
| Posters | 1.50 € | 60 | 90 € |

A stall of width $w$ and depth $d$ needs $w \\cdot d + 2w$ square metres. For all of them together that is

$$\\sum_{i=1}^{n} \\left( w_i d_i + 2 w_i \\right) \\le \\frac{A}{1 + \\sqrt{2}}$$

\`\`\`ts
const stalls = [{ width: 3, depth: 2 }, { width: 4, depth: 2.5 }];
const needed = stalls.reduce((sum, { width, depth }) => sum + width * depth + 2 * width, 0);
console.log(needed <= pier.area ? 'It fits' : 'One stall less');
\`\`\`

> “If the wind turns, the stage turns with it.” — the harbour master
`;

/**
 * Each heading becomes one section of `LONG_ANSWER`, and its place in the list, counted from 1, is
 * both the number before the heading and the `n` in the table. `The place` gets n = 1, so 4 tents
 * for 720 € and 12 tables for 144 €; `Afterwards` gets n = 7, so 10 tents for 1800 € and 36 tables
 * for 432 €. The posters are the same in all of them. Another heading lengthens the answer by a
 * whole section, and moving one changes its number and amounts but nothing else in it.
 */
const SECTIONS = [
  'The place',
  'What we need',
  'Who does what',
  'Power and water',
  'The programme',
  'If it rains',
  'Afterwards',
];

/** About 8,000 characters, with tables, code and formulas. */
export const LONG_ANSWER = `Here is everything about the fair, from the pier to the last bin.\n\n${SECTIONS.map((name, at) => SECTION(name, at + 1)).join('\n')}`;

/** None of it may run, or load anything. */
export const HOSTILE_ANSWER = `This tries what no answer may do:

<script>document.title = 'taken over'</script>
<img src="https://example.org/seen.png" onerror="document.title = 'taken over'">

![a picture from elsewhere](https://example.org/seen.png)

[a link that runs](javascript:document.title='taken%20over') and [one that doesn’t](https://example.org/)

$\\href{javascript:alert(1)}{x}$ and $\\rule{9999em}{9999em}$
`;
