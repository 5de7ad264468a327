// The service's argument for a reading. One in sections is shown field by field, any other in short pieces.
import { type ReactNode, useState } from 'react';
import { Disclosure } from '../kit/rail/disclosure.tsx';
import { KV } from '../kit/rail/rows.tsx';
import { Said } from '../kit/said.tsx';
import { leadAndRest } from '../words/fit-text.ts';
import { readRationale } from '../words/read-rationale.ts';
import { say } from '../words/say.ts';

export function Argument({ text }: { text: string }): ReactNode {
  const [isOpen, setOpen] = useState(false);
  // Without a rationale, `text` itself is split into lead and rest, and there are no fields.
  const rationale = readRationale(text);
  // The overall verdict leads when there is one; otherwise the reasoning takes its place.
  const { lead, rest } = leadAndRest(say(rationale ? (rationale.overall ?? rationale.reasoning) : text));
  // Empty values are skipped when the rows are drawn, so no limitations, joined to an empty
  // string, give no row. The reasoning gets a row only beside an overall verdict, because without
  // one it is already the text above.
  const fields = rationale && [
    ['Believed', rationale.believed],
    ['Observed', rationale.observed],
    [rationale.bearingWord ?? '', rationale.bearing],
    ['Strength', rationale.strength],
    ['Reasoning', rationale.overall && rationale.reasoning],
    ['Limits', rationale.limitations.join('; ')],
    ['Next', rationale.nextQuestion],
  ];
  return (
    <>
      {lead.map((piece, i) => (
        <p key={i}>{piece}</p>
      ))}
      {(fields || rest.length > 0) && (
        <Disclosure title="The whole argument" open={isOpen} onToggle={() => setOpen(!isOpen)}>
          {rest.map((piece, i) => (
            <p key={i}>{piece}</p>
          ))}
          {fields?.map(([k, v]) => v && <KV key={k} k={k!} v={<Said text={v} />} wrap />)}
        </Disclosure>
      )}
    </>
  );
}
