// Which folder answers what. A part is what the others work with; an area answers the verbs of "w3:AREA:VERB". Each is
// loaded with its first use, and adding one is a line here.
import type { AgentPart } from '#shared/shell/teammate-agent.ts';
import type { AgentCore, Part } from './agent-core.ts';

export type PartName =
  'folders' | 'search' | 'ownFiles' | 'devices' | 'rules' | 'answering' | 'sending' | 'receiving';

/** Only keeps `core`: the other parts are there when `start` is called. */
export type MakePart<Name extends PartName> = (core: AgentCore) => Part<Name> | Promise<Part<Name>>;

/** In the order in which they start. */
export const PARTS: { [Name in PartName]?: () => Promise<MakePart<Name>> } = {
  devices: () => import('./chain/devices.ts').then(({ makeDevices }) => makeDevices),
  folders: () => import('./folders/shared-folders.ts').then(({ makeFolders }) => makeFolders),
  search: () => import('./search/file-search.ts').then(({ makeSearch }) => makeSearch),
  ownFiles: () => import('./own-files/own-files.ts').then(({ makeOwnFiles }) => makeOwnFiles),
  rules: () => import('./rules/standing-rules.ts').then(({ makeRules }) => makeRules),
  answering: () => import('./answering/answer-asks.ts').then(({ makeAnswering }) => makeAnswering),
  sending: () => import('./sending/send-files.ts').then(({ makeSending }) => makeSending),
  receiving: () => import('./receiving/receive-files.ts').then(({ makeReceiving }) => makeReceiving),
};

/** A verb's one argument can be anything. */
export type Verbs = Record<string, (argument: unknown) => unknown>;
export type MakeArea = (core: AgentCore) => Verbs | Promise<Verbs>;

export const AREAS: Readonly<Record<string, () => Promise<MakeArea>>> = {
  chain: () => import('./chain/chain-area.ts').then(({ chainVerbs }) => chainVerbs),
  covering: () => import('./sending/covered-copies.ts').then(({ coveringVerbs }) => coveringVerbs),
  learn: () => import('./learning/learn-area.ts').then(({ learnVerbs }) => learnVerbs),
  menubar: () => import('./menubar/menubar-area.ts').then(({ menubarVerbs }) => menubarVerbs),
  mine: () => import('./own-files/mine-area.ts').then(({ mineVerbs }) => mineVerbs),
  nearby: () => import('./nearby/nearby-area.ts').then(({ nearbyVerbs }) => nearbyVerbs),
  onboard: () => import('./onboard.ts').then(({ onboardVerbs }) => onboardVerbs),
  people: () => import('./people-area.ts').then(({ peopleVerbs }) => peopleVerbs),
  permissions: () => import('./permissions.ts').then(({ permissionVerbs }) => permissionVerbs),
  report: () => import('./report-area.ts').then(({ reportVerbs }) => reportVerbs),
  rules: () => import('./rules/rules-area.ts').then(({ rulesVerbs }) => rulesVerbs),
  share: () => import('./own-files/share-ways.ts').then(({ shareVerbs }) => shareVerbs),
  sent: () => import('./sending/sent-list.ts').then(({ sentVerbs }) => sentVerbs),
  sources: () => import('./elsewhere/sources-area.ts').then(({ sourcesVerbs }) => sourcesVerbs),
};

export type { AgentPart };
