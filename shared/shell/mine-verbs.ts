// What the computer's own program answers of `MineHost`. Each operation is the verb of its name in the area "mine", and its
// one argument the list of what the operation is given: "w3:mine:sent.find" with ["to Ben last week"].
import type { MineHost } from '../teammate/records/mine.ts';
import type { AgentFile } from './teammate-agent.ts';

/** A name that is missing here is missing in the windows' host, too. It comes here with the verb itself. */
export const MINE_VERBS = [
  'search',
  'recent',
  'all',
  'allPage',
  'allHas',
  'answerDrive',
  'view',
  'check',
  'reveal',
  'where',
  'candidateFile',
  'folders',
  'suggestions',
  'add',
  'remove',
  'send',
  'undo',
  'stop',
  'unsent.list',
  'unsent.drop',
  'unsent.taken',
  'allowance',
  'verdict',
  'unflag',
  'whose',
  'whoseForget',
  'finds.state',
  'finds.recent',
  'finds.pin',
  'finds.set',
  'chat.ask',
  'sent.state',
  'sent.set',
  'sent.find',
  'sent.open',
  'sent.versions',
  'place',
  'appsFor',
  'openWith',
  'understood.since',
  'understood.match',
] as const;

export type MineVerb = (typeof MINE_VERBS)[number];

/** How the verbs are answered. A window may send anything as arguments. */
export type MineAnswers<Verb extends string = MineVerb> = {
  [Name in Verb]: Answering<Name extends keyof Travelling ? Travelling[Name] : Member<MineHost, Name>>;
};

/** What a window gets in another form than the agent tells it. */
interface Travelling {
  /** Its bytes come from the address. */
  candidateFile(ref: string): Promise<AgentFile | null>;
}

type Member<Host, Name extends string> = Name extends `${infer Group}.${infer Rest}`
  ? Group extends keyof Host
    ? Member<NonNullable<Host[Group]>, Rest>
    : never
  : Name extends keyof Host
    ? NonNullable<Host[Name]>
    : never;

type Answering<Call> = Call extends (...given: infer Given) => Promise<infer Answer>
  ? (...given: Given) => Answer | Promise<Answer>
  : never;
