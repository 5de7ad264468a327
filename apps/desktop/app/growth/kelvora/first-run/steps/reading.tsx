// The service reads the company. Whoever doesn't want to wait for it, or has waited in vain, describes it in their own words.
import { type ReactNode, useState } from 'react';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { REASONING, type Thinking } from '../../model/next-steps.ts';
import { useDrafts } from '../../records/drafts.ts';
import { Primary, StepWords } from '../pieces.tsx';
import { Waiting } from '../waiting.tsx';

/**
 * What the form for one's own words needs; Reading and Failed both take it and hand it on to
 * Describe.
 */
interface DescribingProps {
  /** The id of the company. */
  about: string;
  busy: boolean;
  /** Answers whether it is on record. */
  onDescribeManually(text: string): Promise<boolean>;
}

export interface ReadingProps extends DescribingProps {
  thinking: Thinking | null;
  /** As the person has called it; the record's name stands in for it. */
  subject: string | null;
  companyName: string | null;
  slow: boolean;
  onRun(): void;
  /** They describe it themselves, and nobody waits for the reading any more. */
  onGiveUp(): void;
}

/**
 * Shows the wait while the service analyzes, and otherwise the invitation to read or the field for
 * one's own words. Both views belong to one component, so its state lasts when thinking changes.
 */
export function Reading(props: ReadingProps): ReactNode {
  const { thinking, subject, companyName, slow, about, busy, onRun, onGiveUp, onDescribeManually } = props;
  // Read once, when the step mounts: the function is passed, not called, so later renders keep the
  // first value and the clock doesn't start over.
  const [since] = useState(Date.now);
  // Lies above the branch on thinking because it is set in one view and takes effect in the other.
  const [isDescribing, setDescribing] = useState(false);
  // Any other thinking, and none at all, leads to the second view.
  if (thinking === 'analyze') {
    // The flag alone changes nothing on the screen as long as thinking is "analyze". Once the
    // caller has ended that, the field stands there in place of the button that would start the
    // reading again.
    const describe = (): void => {
      setDescribing(true);
      onGiveUp();
    };
    // The way out is only handed over here; Waiting decides when to show it, which is after more
    // than ninety seconds with the answer lost.
    return (
      <section className="kl-light-step">
        <StepWords eyebrow="READING" title={`Reading ${subject ?? companyName ?? 'your company'}`} />
        <Waiting
          stages={REASONING.analyze.stages}
          at={0}
          since={since}
          slow={slow}
          escape={<Button onClick={describe}>Describe it yourself</Button>}
        />
      </section>
    );
  }
  // The title uses companyName and not the subject, as it speaks of what is on record.
  return (
    <section className="kl-light-step">
      <StepWords eyebrow="READING" title={`Nothing is on record about ${companyName ?? 'this company'} yet`}>
        {!isDescribing && 'Everything after this is a guess until there is. It takes a minute or two.'}
      </StepWords>
      {isDescribing ? (
        <Describe {...{ about, busy, onDescribeManually }} />
      ) : (
        <Primary disabled={busy} onClick={onRun}>
          Read it now
        </Primary>
      )}
    </section>
  );
}

export interface FailedProps extends DescribingProps {
  subject: string | null;
  onRun(): void;
}

/** The reading has come to no end. */
export function Failed({ subject, about, busy, onRun, onDescribeManually }: FailedProps): ReactNode {
  // Starts as false, so trying again and describing are offered side by side before the field
  // replaces them both.
  const [isDescribing, setDescribing] = useState(false);
  return (
    <section className="kl-light-step">
      <StepWords eyebrow="NOTHING WAS WRITTEN DOWN" title="Kelvora did not finish reading.">
        Nothing was recorded, so nothing on this screen is a claim about {subject ?? 'your company'} —{' '}
        <em>you can tell it yourself instead</em>, which is the faster route anyway.
      </StepWords>
      {isDescribing ? (
        <Describe {...{ about, busy, onDescribeManually }} />
      ) : (
        <p className="kl-light-ways">
          <Primary disabled={busy} onClick={onRun}>
            Try reading it again
          </Primary>
          <Button onClick={() => setDescribing(true)}>Describe it yourself</Button>
        </p>
      )}
    </section>
  );
}

/**
 * The key of the draft holds the company's id, so words about one company don't turn up under
 * another. Reading and Failed use the same key for the same company.
 */
function Describe({ about, busy, onDescribeManually }: DescribingProps): ReactNode {
  const { draft: text, write, saved } = useDrafts(`description ${about}`, '');
  // Hands on the trimmed text but marks the draft as saved in the form it was typed. If the answer
  // is false, the draft stays and can be sent again.
  const describe = async (): Promise<void> => {
    if (await onDescribeManually(text.trim())) saved(text);
  };
  // There is no form around the field, so Enter only begins a new line and the text goes out by
  // the button alone.
  return (
    <>
      <textarea
        className="ds-field"
        rows={5}
        aria-label="Describe your company"
        placeholder="What the product is, who it is for, how it makes money."
        value={text}
        onChange={({ target }) => write(target.value)}
      />
      <Primary disabled={!text.trim() || busy} onClick={() => void describe()}>
        Use this as the record
      </Primary>
    </>
  );
}
