// What a verification has found in a page.
import { type ReactNode, useState } from 'react';
import type { Finding } from '#shared/service/admin/page-verify.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Pill } from '../kit/pieces.tsx';
import type { Tone } from '../kit/tones.ts';
import './page-verify.css';
import { JsonBlock } from './text-blocks.tsx';

/**
 * Tone and words are chosen apart. An unconfirmed finding is muted whatever else it says, but one
 * that isn't attributed to the page keeps its attribution as its words: unconfirmed "network"
 * gives muted and "network", not "flaky".
 */
export function findingBadge({ attribution, confirmed, actionable }: Finding): [Tone, string] {
  const isOurs = attribution === 'page';
  // Compared with false itself, so a finding that doesn't say whether it is actionable counts as
  // actionable.
  const tone = !confirmed ? 'muted' : actionable === false || !isOurs ? 'info' : 'bad';
  if (!isOurs) return [tone, attribution];
  return [tone, !confirmed ? 'flaky' : actionable === false ? 'not actionable' : 'actionable'];
}

export function FindingRow({ finding }: { finding: Finding }): ReactNode {
  const [isOpen, setOpen] = useState(false);
  const { severity, eleId, checkId, checkVersion, engine, message, evidence } = finding;
  const [tone, words] = findingBadge(finding);
  // Three values are named instead of testing for truth, so evidence of 0 or false still gets its
  // button.
  const hasEvidence = evidence !== undefined && evidence !== null && evidence !== '';
  // Absent parts turn falsy and are filtered out when joined: id "a", version 2 and engine "b"
  // read "a v2 · b".
  const check = [checkId, checkVersion !== undefined && `v${checkVersion}`, engine && `· ${engine}`];
  return (
    <li className="sapv-finding">
      <div>
        <Pill tone={tone}>{words}</Pill>
        {finding.class && <code>{finding.class}</code>}
        {severity && <span>{severity}</span>}
        {eleId && <span>#{eleId}</span>}
        {checkId && <small>{check.filter(Boolean).join(' ')}</small>}
        {hasEvidence && (
          <Button aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
            {isOpen ? 'Hide evidence' : 'Evidence'}
          </Button>
        )}
      </div>
      <p dir="auto">{message}</p>
      {isOpen && <JsonBlock value={evidence} label="evidence" isLow />}
    </li>
  );
}
