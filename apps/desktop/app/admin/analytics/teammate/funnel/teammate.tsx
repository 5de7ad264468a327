// How far those come who sign up for the teammate.
import type { ReactNode } from 'react';
import type { TeammateFunnel } from '#shared/service/admin/analytics/teammate-funnel.ts';
import { TEAMMATE_PRODUCT } from '../../../../core/words/translate.ts';
import { Picker } from '../../../countries/picker.tsx';
import { idCodec, useUrlState } from '../../../requests/url-state.ts';
import { Column } from '../../sheet/figures.tsx';
import { plural } from '../../sheet/numbers.ts';
import { ChosenCountry, PeopleNote, RangeControls } from '../../sheet/range-controls.tsx';
import { pct, rangeLabel, rate } from '../../sheet/rates.ts';
import { useFigures } from '../../sheet/read-figures.ts';
import { Sheet } from '../../sheet/sheet.tsx';
import { useSheetAddress } from '../../sheet/sheet-address.ts';
import { Funnel, Messages, Surfaces, Wrong } from './panels.tsx';

/**
 * The campaign has its own place in the URL state, next to the range and the country that
 * useSheetAddress handles. Both go into the request, so another campaign asks for new figures.
 */
export function SysAdminTeammate(): ReactNode {
  const address = useSheetAddress();
  const [campaign, setCampaign] = useUrlState('campaign', idCodec);
  // The name may hold signs that mean something in a query, so it is encoded: “a&b” becomes
  // “a%26b” and stays one value. Without a campaign nothing is added.
  const only = campaign ? `&campaign=${encodeURIComponent(campaign)}` : '';
  const figures = useFigures('analytics/teammate', address.query + only);
  // The picker works with strings, while no campaign is null in the state. So null goes in as an
  // empty id, and the empty id comes back as null. Until there is an answer the list of campaigns
  // is empty, and campaignOptions still adds the chosen one.
  const controls = (
    <>
      <RangeControls {...address} />
      <Picker
        name="Campaign"
        options={campaignOptions(figures.answer?.campaigns ?? [], campaign)}
        chosen={campaign ?? ''}
        isNarrowed={campaign !== null}
        onChoose={(key) => setCampaign(key || null)}
      />
      <ChosenCountry {...address} />
    </>
  );
  return (
    <Sheet question="Do new people get the right file?" figures={figures} controls={controls} lede={lede}>
      {(answer) => (
        <>
          <Funnel answer={answer} />
          <Column>
            <Wrong answer={answer} />
            <Messages answer={answer} />
            <Surfaces answer={answer} />
          </Column>
          <small>
            <PeopleNote people={address.people} />
          </small>
        </>
      )}
    </Sheet>
  );
}

/**
 * Sums up the whole sheet in one or two sentences, from the same answer that the cards get.
 */
export function lede({ funnel, biggestDrop, window }: TeammateFunnel): string {
  const { name } = TEAMMATE_PRODUCT;
  const signedUp = funnel.steps[0]?.people ?? 0;
  // Leaves before a share of nobody is worked out. A funnel without steps also counts as 0 here.
  if (signedUp === 0) return `Nobody signed up for ${name} in ${rangeLabel(window.days)}.`;
  // Also those who skipped a step: it is the same share as on the other sheets.
  const right = funnel.reachedAtAll.answered_right ?? 0;
  // Undefined when biggestDrop names none of the steps, and then the second sentence is left out.
  const worst = funnel.steps.find(({ key }) => key === biggestDrop);
  // Can be higher than the funnel below suggests, because that counts only people who made each
  // step before. If 90 of 200 got the right file and 80 of them skipped nothing, this says 45%.
  const said = `${plural(signedUp, 'person', 'people')} signed up for ${name} in ${rangeLabel(window.days)}, and ${pct(rate(right, signedUp).value)} of them got the right file.`;
  return worst ? `${said} More are lost before “${worst.label}” than anywhere else.` : said;
}

/** The one that is chosen stands in it, also when it has brought nobody in this range. */
function campaignOptions(campaigns: readonly string[], chosen: string | null) {
  // The set keeps the order of the answer and drops repeats. A chosen campaign that is not in the
  // list goes to the end: “x” in the answer and “y” chosen give x, y.
  const keys = new Set([...campaigns, ...(chosen ? [chosen] : [])]);
  // The empty id stands for no campaign, and the picker's onChoose turns it back into null.
  return [{ id: '', label: 'All campaigns' }, ...[...keys].map((id) => ({ id, label: id }))];
}
