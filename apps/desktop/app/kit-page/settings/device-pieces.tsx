/*
 * Shows the device and team settings over made-up records, so their lists and sheets can be tried
 * without an account. The sample devices are built once when the module loads, with ages counted
 * back from that moment, and go into the scripted settings as overrides, as the sample team does.
 * Both lists share one host, and the part for adding a device shares one scripted chain with the
 * log. What is opened or added lives in the component's state and is lost when it unmounts.
 */
import { type ReactNode, useState } from 'react';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import { MyDevicesSheet } from '../../teammate/settings/devices/chain/chain-sheet.tsx';
import { scriptedChain } from '../../teammate/settings/devices/chain/scripted-chain.ts';
import { VouchSection } from '../../teammate/settings/devices/chain/vouch-section.tsx';
import { DeviceList } from '../../teammate/settings/devices/device-list.tsx';
import { ScriptedSettings } from '../../teammate/settings/scripted/scripted-settings.tsx';
import { PeopleList } from '../../teammate/settings/teams/people-list.tsx';
import { scriptedTeam } from '../../teammate/settings/teams/scripted-team.ts';
import { ago, device, HERE } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { KitRow } from '../kit-row.tsx';

/**
 * In minutes, the unit in which `ago` is given its numbers here.
 */
const DAY = 24 * 60;
/**
 * Builds a device that is offline and was last seen so many days ago. Fractions work: 0.1 days is
 * 144 minutes. One that is online has to be made with `device` directly, as the first entry below
 * is.
 */
const client = (id: string, name: string, platform: string, days: number): TeammateDevice =>
  device(id, name, { kind: 'client', platform, online: false, lastSeenAt: ago(days * DAY) });

/** Eleven, four of them left behind. */
const DEVICES: TeammateDevice[] = [
  device(HERE, 'Chrome on Mac', { kind: 'client', platform: 'web' }),
  device('macbook', 'Ada’s MacBook'),
  device('tower', 'Studio', { platform: 'linux', online: false, lastSeenAt: ago(3 * DAY) }),
  client('phone', 'Ada’s iPhone', 'ios', 0.1),
  client('tablet', 'iPad', 'ios', 6),
  client('edge', 'Edge on Windows', 'web', 12),
  client('kitchen', 'Kitchen tablet', 'android', 20),
  client('old-1', 'Firefox on Linux', 'web', 60),
  client('old-2', 'Firefox on Linux', 'web', 90),
  client('old-3', 'Firefox on Linux', 'web', 120),
  client('old-4', 'Android phone', 'android', 300),
];

export function DevicePieces(): ReactNode {
  const [host] = useState(() => scriptedHost());
  // Held in state so that the section for adding and the sheet with the log get the same chain,
  // through each drawing. `vouch` is asserted to be there, so a scripted chain without it would
  // hand the section undefined.
  const [chain] = useState(() => scriptedChain());
  const [isOpen, setOpen] = useState(false);
  // Whatever `onAdded` reports is printed under the section. The empty string at the start draws
  // nothing.
  const [added, setAdded] = useState('');
  return (
    <>
      <KitRow name="Eleven devices">
        <ScriptedSettings host={host} sa={{ devices: DEVICES }}>
          {(ctx) => <DeviceList ctx={ctx} />}
        </ScriptedSettings>
      </KitRow>
      <KitRow name="Adding one">
        <div className="tm" data-alone="">
          <VouchSection vouch={chain.vouch!} pollMs={chain.pollMs} onAdded={setAdded} />
          {added}
        </div>
      </KitRow>
      <KitRow name="The log of devices">
        <button type="button" className="ds-button" data-look="outline" onClick={() => setOpen(true)}>
          Open it
        </button>
        {isOpen && <MyDevicesSheet chain={chain} here={false} onClose={() => setOpen(false)} />}
      </KitRow>
      <KitRow name="A team of five">
        <ScriptedSettings host={host} sa={scriptedTeam()}>
          {(ctx) => <PeopleList ctx={ctx} people={ctx.sa.people!} title="Harbour Studio" />}
        </ScriptedSettings>
      </KitRow>
    </>
  );
}
