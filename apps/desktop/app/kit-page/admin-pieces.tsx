// What the admin console is drawn of.
import { type ReactNode, useState } from 'react';
import { CopyButton } from '../admin/kit/copy-button.tsx';
import { LiveHead } from '../admin/kit/live-head.tsx';
import { Field, Num, Panel, Pill, StatTile } from '../admin/kit/pieces.tsx';
import { ReasonAction } from '../admin/kit/reason-action.tsx';
import { SectionLink } from '../admin/kit/section-link.tsx';
import { Segmented } from '../admin/kit/segmented.tsx';
import type { Tone } from '../admin/kit/tones.ts';
import { VendorPill } from '../admin/kit/vendor-pill.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * The tone is at once the pill's colour, its text and its React key, so a tone may stand here
 * once. The row adds one more pill by hand to show `subtle`.
 */
const TONES: Tone[] = ['neutral', 'good', 'info', 'warn', 'bad', 'muted'];
/**
 * Besides the named vendors, 'another' stands for a name outside that set and null for no vendor.
 * React turns keys into strings, so null becomes the key "null"; a second null would clash with
 * it.
 */
const VENDORS = ['local', 'anthropic', 'openai', 'google', 'elevenlabs', 'another', null];
/**
 * One count is zero and one option has a tone, so both cases are seen beside plain ones. `as
 * const` keeps 'bad' a literal type; without it the field would widen to string, which no longer
 * fits a tone.
 */
const STATES = [
  { id: 'open', label: 'Open', count: 12 },
  { id: 'failed', label: 'Failed', count: 3, tone: 'bad' as const },
  { id: 'done', label: 'Done', count: 0 },
];

/**
 * The callbacks for refreshing, opening and running are empty, so trying these pieces changes no
 * data. The two heads differ in age and error: 20 seconds without an error, and 190 seconds with
 * one.
 */
export function AdminPieces(): ReactNode {
  // Starts on an id from STATES and must stay one, since Segmented finds the chosen option by it.
  // Segmented gets the setter itself as `onChange`.
  const [state, setState] = useState('open');
  return (
    <>
      <KitRow name="Tones">
        {TONES.map((tone) => (
          <Pill key={tone} tone={tone}>
            {tone}
          </Pill>
        ))}
        <Pill tone="good" subtle>
          subtle
        </Pill>
      </KitRow>
      <KitRow name="Vendors">
        {VENDORS.map((vendor) => (
          <VendorPill key={vendor} vendor={vendor} />
        ))}
      </KitRow>
      <div className="pst-section">
        <LiveHead title="Tickets" live={{ ageMs: 20_000, error: null, refresh: () => {} }} />
        <LiveHead title="Runs" live={{ ageMs: 190_000, error: 'HTTP 502', refresh: () => {} }} />
      </div>
      <KitRow name="Links">
        <SectionLink to="/sys-admin/tickets" needs="isSupport">
          For those who have the section, else text
        </SectionLink>
      </KitRow>
      <KitRow name="Figures">
        <StatTile label="Saves" value={<Num value={12480} />} sub="in 24 hours" active onClick={() => {}} />
        <StatTile label="Failed" value="3.1" unit="%" tone="bad" hint="Of all tries" />
      </KitRow>
      <Panel title="Runs" count={0} subtitle="Of the last hour" actions={<CopyButton getText={() => 'Runs'} />}>
        <Segmented label="Runs" value={state} options={STATES} onChange={setState} />
        <Field label="Person" hint="By their address">
          <input className="ds-field" />
        </Field>
        <ReasonAction label="Suspend" placeholder="Why?" danger onRun={() => {}} />
      </Panel>
    </>
  );
}
