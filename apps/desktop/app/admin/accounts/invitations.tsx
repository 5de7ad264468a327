// Invitation codes for many people at once, for a service that only lets invited people in.
import { type FormEvent, type ReactNode, useState } from 'react';
import type { InvitationBatch } from '#shared/service/admin/accounts.ts';
import { copyWords } from '../../core/host/copy-text.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { Field, Panel } from '../kit/pieces.tsx';
import { api } from '../requests/api.ts';
import { useRunAction } from './run-action.ts';

/**
 * The most codes that one request asks for; a larger number is lowered to it without a message.
 */
const MOST = 500;

export function Invitations(): ReactNode {
  // Kept as text, so the field can be empty or half typed. It becomes a number only on submit.
  const [count, setCount] = useState('10');
  const [affiliate, setAffiliate] = useState('');
  // Stays on the screen until another batch arrives, also when a later request fails.
  const [batch, setBatch] = useState<InvitationBatch | null>(null);
  const { run, busy } = useRunAction();

  // The toast names the number asked for, not the number of codes that came back. If the answer
  // lacks a part, an empty list or null stands in, so the panel can still be drawn.
  const generateInviteCodes = (event: FormEvent): void => {
    event.preventDefault();
    // `|| 0` catches NaN, which `Math.min` and `Math.max` would pass on. So 'many' becomes NaN,
    // then 0, then 1; '7.9' becomes 7; '-3' becomes 1; '501' becomes 500.
    const wanted = Math.min(Math.max(Math.floor(Number(count)) || 0, 1), MOST);
    const affiliateCode = affiliate.trim();
    void run(
      `Generated ${wanted} invite ${wanted === 1 ? 'code' : 'codes'}`,
      () =>
        api<Partial<InvitationBatch>>('POST', '/api/v1/sys-admin/invitations/bulk', {
          count: wanted,
          ...(affiliateCode && { affiliateCode }),
        }),
      ({ codes = [], expiresAt = null, affiliateCode: linked = null }) =>
        setBatch({ codes, expiresAt, affiliateCode: linked }),
    );
  };
  // Copies one code to a line, the same text as the block below shows. That block is what staff
  // can select by hand when copying fails.
  const copyInviteCodes = async (): Promise<void> => {
    const isCopied = await copyWords((batch?.codes ?? []).map(({ display }) => display).join('\n'));
    if (isCopied) showToast('Copied all codes', { kind: 'success' });
    else showToast('Copy failed — select the text manually.', { kind: 'error' });
  };
  return (
    <Panel title="Invitation codes" subtitle="Each lets one person in.">
      <form className="sa-form" onSubmit={generateInviteCodes}>
        <Field label="How many">
          <input
            className="ds-field"
            inputMode="numeric"
            value={count}
            onChange={({ target }) => setCount(target.value)}
          />
        </Field>
        <Field label="Affiliate code">
          <input
            className="ds-field"
            placeholder="None"
            value={affiliate}
            onChange={({ target }) => setAffiliate(target.value)}
          />
        </Field>
        <Button type="submit" look="outline" busy={busy}>
          Generate
        </Button>
      </form>
      {batch && (
        <div className="sa-codes">
          <p>
            {batch.expiresAt && `Good until ${new Date(batch.expiresAt).toLocaleDateString()}. `}
            {batch.affiliateCode && `Whoever signs up with them counts for ${batch.affiliateCode}. `}
            <Button onClick={() => void copyInviteCodes()}>Copy all</Button>
          </p>
          <pre>{batch.codes.map(({ display }) => display).join('\n')}</pre>
        </div>
      )}
    </Panel>
  );
}
