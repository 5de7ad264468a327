// What Vyr says, and what one can say to it.
import { type ReactNode, useEffect, useState } from 'react';
import { ChatNextSteps, ChatStarters } from '../chat/chips/chip-rows.tsx';
import { type ChatMode, ChatModeChoice, modeChoicesOf } from '../chat/chips/mode-choice.tsx';
import { pickNextSteps } from '../chat/chips/next-steps.ts';
import type { ChipHandlers } from '../chat/chips/run-chip.tsx';
import { pickStarters, STARTERS } from '../chat/chips/starters.ts';
import { ChatMarkdown, MarkdownDoc } from '../chat/markdown/chat-markdown.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * In a template string, backticks are escaped and backslashes doubled, so `\\frac` reaches the
 * renderer as `\frac`. The text holds a nested list, formulas in a line and on their own, a table,
 * a quote and code. Three rows draw it: whole, growing, and beneath a heading of its own.
 */
const ANSWER = `## Which boat to take

The **last boat** leaves at *nine*, says [the timetable](https://example.com/ferries). Two things to know:

1. Bring cash: the machine takes \`coins\` only.
   - 20 for adults
   - 10 for children
2. Come early. In summer the queue grows like this:

$$n(t) = n_0 \\, e^{kt}, \\qquad k = \\frac{\\ln 2}{15\\ \\text{min}}$$

| Boat | Leaves | Seats |
|---|---|---|
| Morning | 8:15 | 120 |
| Evening | 21:00 | 80 |

> Dogs travel for free, and so does $\\tfrac{1}{2}$ of the family.

\`\`\`ts
const last = boats.findLast((boat) => boat.leaves < '22:00');
\`\`\`
`;

/**
 * Clicking a chip here calls one of these and nothing follows. The row of unavailable chips
 * spreads them and adds `disabled`.
 */
const WITHOUT_EFFECT: ChipHandlers = {
  onSend: () => undefined,
  onAttach: () => undefined,
  onSave: () => undefined,
  onResend: () => undefined,
};
/**
 * Computed once when the module loads. The row of unavailable chips takes the first two of these
 * steps.
 */
const STEPS = pickNextSteps({
  replies: ['When does the first one leave?', 'Write that into my invitation'],
  unsavedFile: true,
  made: 'slides',
  available: ['video'],
});
/**
 * The `!` drops the empty case from the type and does nothing at run time. If other wording made
 * modeChoicesOf return nothing, ChatModeChoice would receive that.
 */
const CHOICES = modeChoicesOf(['Write it with Vyr', 'Auto: build it for me'])!;

export function ChatTextPieces(): ReactNode {
  // Picking and choosing both end in this state, so choosing a mode here starts no work.
  const [picked, pick] = useState<ChatMode>('cowrite');
  return (
    <>
      <KitRow name="An answer">
        <div style={{ maxWidth: 680, width: '100%' }}>
          <ChatMarkdown source={ANSWER} />
        </div>
      </KitRow>
      <KitRow name="While it is written">
        <div style={{ maxWidth: 680, width: '100%', minHeight: 160 }}>
          <Growing />
        </div>
      </KitRow>
      <KitRow name="To begin with">
        <ChatStarters chips={pickStarters({ seed: 3, first: true })} handlers={WITHOUT_EFFECT} />
      </KitRow>
      <KitRow name="All of them">
        <ChatStarters chips={STARTERS} handlers={WITHOUT_EFFECT} />
      </KitRow>
      <KitRow name="What can follow">
        <ChatNextSteps chips={STEPS} handlers={WITHOUT_EFFECT} />
        <ChatNextSteps chips={pickNextSteps({ error: true })} handlers={WITHOUT_EFFECT} />
        <ChatNextSteps chips={STEPS.slice(0, 2)} handlers={{ ...WITHOUT_EFFECT, disabled: true }} />
      </KitRow>
      <KitRow name="Together or built">
        <ChatModeChoice choices={CHOICES} picked={picked} onPick={pick} onChoose={({ mode }) => pick(mode)} />
      </KitRow>
      <KitRow name="A markdown file">
        <div style={{ width: '100%', background: 'var(--ds-paper)' }}>
          <MarkdownDoc source={`# Ferries\n\n${ANSWER}`} />
        </div>
      </KitRow>
    </>
  );
}

/**
 * Imitates an answer that arrives bit by bit, by showing an ever longer start of ANSWER. Some cuts
 * fall inside markup: at 67 characters the text ends within the link's square brackets, which the
 * streaming renderer has to cope with.
 */
function Growing(): ReactNode {
  const [length, setLength] = useState(40);
  useEffect(() => {
    // Three characters are added every 60 ms. From 40 the length climbs to 421, the first step
    // above 420, and the next tick sets it back to 40, so a round takes 128 ticks or about 7.7
    // seconds. The updater gets the current length, so the effect needs no dependencies and the
    // timer is set once.
    const timer = setInterval(() => setLength((now) => (now > 420 ? 40 : now + 3)), 60);
    // Without this the timer would go on after the piece has left the page.
    return () => clearInterval(timer);
  }, []);
  return <ChatMarkdown source={ANSWER.slice(0, length)} streaming />;
}
