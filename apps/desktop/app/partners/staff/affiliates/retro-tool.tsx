// Says afterwards that a partner has brought somebody. Who is shown was found for what stands in the fields: another code, and
// they are gone, or they would go to another partner.
import { type ReactNode, useState } from 'react';
import type { RetroCandidate } from '#shared/service/partners/affiliates.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../../core/kit/figures/empty-note.tsx';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { apiErr } from '../../../core/service/api-err.ts';
import { ask } from '../../../core/service/ask.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { TextField } from '../../form/text-field.tsx';
import { staffRequest } from '../list/staff-requests.ts';
import { Candidates } from './candidates.tsx';
import { inviteCodes } from './invite-codes.ts';
import '../../form/form.css';
import './affiliates.css';

/**
 * Finds sign-ups for a partner's code and attributes the chosen ones to that partner. A result is
 * kept together with the very inputs object it was found for, and shows only while that object is
 * the current one. Attributing sends the code and the invite codes again with the chosen ids, and
 * then repeats the search. The form starts no search while either action runs.
 */
interface Inputs {
  referralCode: string;
  inviteCodes: string;
  windowMinutes: string;
}

interface Preview {
  /** What they were found for. */
  inputs: Inputs;
  candidates: readonly RetroCandidate[];
}

export function RetroTool(): ReactNode {
  const [inputs, setInputs] = useState<Inputs>({ referralCode: '', inviteCodes: '', windowMinutes: '60' });
  const [preview, setPreview] = useState<Preview | null>(null);
  const [selection, setSelection] = useState<Readonly<Record<string, boolean>>>({});
  const referralCode = inputs.referralCode.trim();
  const codes = inviteCodes(inputs.inviteCodes);
  const fieldOf = (name: keyof Inputs) => ({
    value: inputs[name],
    // Each change makes a new object, even when the text ends up as it was. So a letter typed and
    // deleted again hides the candidates until the next search.
    onChange: (text: string) => setInputs((now) => ({ ...now, [name]: text })),
  });

  const find = useAction(
    'staff: find sign-ups',
    async () => {
      // The choice belongs to the earlier result. It is emptied before the request, so it is gone
      // also when the request fails.
      setSelection({});
      // Text that is empty, no number or zero gives 60, as Number('') is 0, Number('abc') is NaN,
      // and both are falsy; '90' gives 90.
      const body = { referralCode, inviteCodes: codes, windowMinutes: Number(inputs.windowMinutes) || 60 };
      const options = { ...staffRequest, body };
      const { candidates } = await ask('POST /sys-admin/affiliates/retro/candidates', {}, options);
      // These are the inputs that the search began with, not those of now. If somebody types while
      // it runs, the late answer is stored with the old object and doesn't show.
      setPreview({ inputs, candidates });
    },
    apiErr,
    { inNotice: true },
  );
  const attribute = useAction(
    'staff: attribute sign-ups',
    async (userIds: string[]) => {
      const options = { ...staffRequest, body: { referralCode, userIds, inviteCodes: codes } };
      const said = await ask('POST /sys-admin/affiliates/retro/attribute', {}, options);
      showToast(`Attributed ${said.attributed}/${said.total} to ${said.referralCode}`, { kind: 'success' });
      // Run again because the candidates on the page were found before the attribution. It empties
      // the selection too, as find does that first.
      await find.run();
    },
    apiErr,
    { inNotice: true },
  );
  const isBusy = find.isBusy || attribute.isBusy;
  // Compared by identity, not by content. null means that there is no result for these inputs,
  // while an empty array means that nobody was found, and only that brings up the note.
  const shown = preview?.inputs === inputs ? preview.candidates : null;

  return (
    <div className="aff-retro">
      <form
        className="pk-form"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load a page.
          event.preventDefault();
          // Blanks alone count as no code, since referralCode is trimmed.
          if (referralCode && !isBusy) void find.run();
        }}
      >
        <TextField required label="Referral code" input={{ dir: 'ltr' }} {...fieldOf('referralCode')} />
        <TextField
          label="Minutes after a click"
          hint="Whoever signed up so soon after a click on the partner’s link."
          input={{ dir: 'ltr' }}
          {...fieldOf('windowMinutes')}
        />
        <TextField
          rows={2}
          label="Invite codes"
          hint="Parted by blanks or commas. Whoever came with one of them is found, too."
          {...fieldOf('inviteCodes')}
        />
        <Button type="submit" look="primary" busy={find.isBusy} disabled={!referralCode || attribute.isBusy}>
          Find candidates
        </Button>
      </form>
      {shown?.length === 0 && <EmptyNote title="Nobody was found who belongs to no partner yet." />}
      {shown && shown.length > 0 && (
        <Candidates
          candidates={shown}
          selection={selection}
          onSelect={setSelection}
          isBusy={isBusy}
          referralCode={referralCode}
          onAttribute={attribute.run}
        />
      )}
    </div>
  );
}
