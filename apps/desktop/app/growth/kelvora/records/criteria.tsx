// What a result of an experiment will be held against.
import { type ReactNode, useState } from 'react';
import type { Experiment } from '#shared/service/growth/kelvora.ts';
import { Criterion } from '../kit/rail/disclosure.tsx';
import { leadAndRest } from '../words/fit-text.ts';
import { say } from '../words/say.ts';

/**
 * `key` names the field of the criteria to read, and the other properties go to `Criterion` as
 * they are. The order here is the order on the page.
 */
const RESULTS = [
  { key: 'sup', tone: 'dir-supports', icon: '+', k: 'Supports the belief' },
  { key: 'wkn', tone: 'dir-weakens', icon: '−', k: 'Weakens it' },
  { key: 'cant', tone: 'dir-neutral', icon: '=', k: 'Leaves it undecided' },
] as const;

/** Each opens by itself, or `isWhole` from the start. */
export function Criteria({
  criteria,
  isWhole,
}: {
  criteria: Experiment['criteria'];
  isWhole?: boolean;
}): ReactNode {
  // Holds the keys of the open ones, so several can be open at once: with `sup` open, pressing
  // `wkn` gives both, and pressing `sup` again leaves `wkn`.
  const [open, setOpen] = useState<readonly string[]>([]);
  return (
    <div>
      {RESULTS.map(({ key, ...more }) => {
        const text = say(criteria[key]);
        // A whole criterion goes into the head undivided and leaves no rest to unfold.
        const { lead, rest } = isWhole ? { lead: [text], rest: [] } : leadAndRest(text);
        const isOpen = open.includes(key);
        return (
          <Criterion
            key={key}
            {...more}
            head={lead.join(' ')}
            rest={rest}
            open={isOpen}
            onToggle={() => setOpen(isOpen ? open.filter((one) => one !== key) : [...open, key])}
          />
        );
      })}
    </div>
  );
}
