// What every step of the sheets, and every row of the settings, is given, and what a step gives back.
import type { ReactNode } from 'react';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import type { TeammateAlerts } from '#shared/teammate/routes.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import type { ConnectionsClient } from '../../thread/connections/connections-client.ts';
import type { SayAction } from '../../thread/thread-env.ts';
import type { TeamsState } from '../teams/teams-state.ts';

export interface StepContext {
  t: Translate;
  locale: string;
  tm: TeammateModel;
  host: TeammateHost;
  sa: StandaloneState;
  /** The firms that the person is connected with. */
  conn: ConnectionsClient;
  /** Shows a short message. */
  say(text: string, action?: SayAction): void;
  /** Opens a step on top. */
  go(step: string): void;
  /** Goes back to the step below. */
  back(): void;
  /** Puts another step in place of the top one. */
  replace(step: string): void;
  /** Closes all steps. */
  close(then?: () => void): void;
  /** The person's own computer, with the program that shares its folders. */
  onComputer: boolean;
  /** Inside the phone's own program. */
  isPhone: boolean;
  /** On this computer without a service: nothing is asked of one. */
  alone: boolean;
}

/** What a step shows. */
export interface StepRecord {
  title: string;
  /** It looks as the settings do. */
  youStep?: boolean;
  wide?: boolean;
  /** The id of a heading in the body that takes the title's place. */
  labelledBy?: string;
  body: ReactNode;
}

/** `id` is what stands behind the step's ":", or empty. Null where the step can't be shown. */
export type BuildStep = (ctx: StepContext, id: string) => StepRecord | null;

/** What the settings know of the service. */
export interface StandaloneState extends TeamsState {
  /** The person's own. Absent until they were read. */
  devices?: readonly TeammateDevice[];
  /** Never fails: what was read last stays. */
  loadDevices(): Promise<void>;
  /** Fails with the service's error. */
  signOutDevice(deviceId: string): Promise<void>;
  alerts?: TeammateAlerts;
  loadAlerts(): Promise<void>;
  /** Shows the change at once, and takes it back when it fails. */
  patchAlerts(patch: Partial<TeammateAlerts>): Promise<void>;
}
