// Which screen shows which step.
import type { ComponentType } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { InstallStep } from '../install/install-step.tsx';
import type { StepId } from '../state/context.ts';
import { AllowStep } from './allow/allow-step.tsx';
import { ChooseStep, JustMeStep } from './choose/choose-step.tsx';
import { DevicesInRun } from './devices/devices-in-run.tsx';
import { DoneStep } from './done/done-step.tsx';
import { LoginItemStep } from './login-item-step.tsx';
import { PermissionStep } from './permission-step.tsx';
import { PlacesStep } from './places/share-places.tsx';
import { ReadyStep } from './ready/ready-step.tsx';
import { RulesStep } from './rules/rules-step.tsx';
import { SendingStep } from './sending/sending-step.tsx';
import type { StepProps } from './step-page.tsx';
import { InviteStep, KeychainStep, PeopleStep, SignInStep, TeachStep, WelcomeStep } from './told-steps.tsx';

/** A step without one is handed to the run as answered. */
export const STEP_VIEWS: Partial<Record<StepId, ComponentType<StepProps>>> = {
  keychain: KeychainStep,
  signin: SignInStep,
  invite: InviteStep,
  welcome: WelcomeStep,
  places: PlacesStep,
  permission: PermissionStep,
  sending: SendingStep,
  rules: RulesStep,
  install: InstallStep,
  'login-item': LoginItemStep,
  justme: JustMeStep,
  teach: TeachStep,
  done: DoneStep,
  allow: ({ t, end }) => <AllowStep t={t} where="first-run" onEnd={() => end()} />,
  choose: ChooseStep,
  people: PeopleStep,
  devices: DevicesInRun,
  box: lazyNamed(() => import('../box/screen/box-step.tsx'), 'BoxStep'),
  ready: ReadyStep,
};
