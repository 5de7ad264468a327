// What the parts of the web host share: the way to the service, this browser's device, and the devices that it knows.
import type { AskTeammate } from '#shared/teammate/ask-service.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferPlaintext } from '#shared/teammate/records/offers.ts';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import type { MyDevices } from '../devices/my-devices.ts';
import type { BrowserDevice } from '../devices/this-device.ts';
import type { WebPins } from './web-pins.ts';

export interface WebLine {
  userId: string;
  ask: AskTeammate;
  device: BrowserDevice;
  pins: WebPins;
  /** The person's own log of their devices. */
  chain: MyDevices;
  /** The person's own devices, which are pinned now. */
  mine(): Promise<TeammateDevice[]>;
  /** By target: the asks that were read, and the lists that were opened. */
  received: Map<string, ReceivedAsk>;
  opened: Map<string, OfferPlaintext>;
  /** Asks of this page for the person's own files, until something was found. */
  searches: Set<string>;
}
