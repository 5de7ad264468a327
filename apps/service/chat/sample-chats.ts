// Three chats that Ada has had, so that there is something to see: one about a file that she attached, one in which things were
// made, and one whose last reply failed. They are played through the steps of real ones, some days ago.
import { readFile } from 'node:fs/promises';
import type { DeviceTurn } from '#shared/chat/device-turn.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { PEOPLE, type Person } from '../accounts/people.ts';
import { beginTurn, type Post, writeReply } from './partner.ts';

const DAY = 24 * 3600_000;

const MINUTES = `Minutes of the harbour meeting

The pier is ours from Friday noon. Boats have to be away by ten on Saturday, and the last visitors leave at eight.
Power comes from the crane shed: two lines of 16 amperes, no more. Ben asks the fire brigade about the grill.
`;

interface SampleChat {
  daysAgo: number;
  attached?: { fileName: string; text: string };
  messages: string[];
}

const CHATS: SampleChat[] = [
  {
    daysAgo: 9,
    attached: { fileName: 'Harbour meeting.md', text: MINUTES },
    messages: ['What do we have to know from this?', 'When do the tents open at the spring fair?'],
  },
  { daysAgo: 2, messages: ['Write a packing list and a budget sheet for the spring fair'] },
  { daysAgo: 0.1, messages: ['Which files do we have here?', 'Why is the link on the fair’s poster broken?'] },
];

export async function hasNoChats(store: LocalStore): Promise<boolean> {
  return readFile(await store.appPath('chats', 'index.json')).then(
    () => false,
    () => true,
  );
}

/** `steps` takes them in the name of that person, at that time. */
export async function playSampleChats(steps: (person: Person, now: () => number) => Post): Promise<void> {
  for (const { daysAgo, attached, messages } of CHATS) {
    let time = Date.now() - daysAgo * DAY;
    const post = steps(PEOPLE[0]!, () => (time += 1000));
    let threadId: string | undefined;
    let attachments: string[] = [];
    if (attached) {
      const dataBase64 = Buffer.from(attached.text).toString('base64');
      const sent = await post('/chat/attachments', { fileName: attached.fileName, dataBase64 });
      attachments = [(sent as { attachment: { id: string } }).attachment.id];
    }
    for (const content of messages) {
      const turn: DeviceTurn = await beginTurn(post, { threadId, content, attachments });
      const signal = new AbortController().signal;
      await writeReply(turn, { post, send() {}, signal, pace: async () => {} });
      ({ threadId } = turn);
      attachments = [];
    }
  }
}
