// What it costs a letter to look who may have the file, beside a long history.
import type { Measure } from '#shared/measure.ts';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import { likelyHolders } from './likely-holders.ts';
import { recentAsks, warmHistory } from './past-shapes.ts';

const ASKS = 2000;
const PEOPLE = Array.from({ length: 40 }, (_, at) => ({
  userId: `p${at}`,
  displayName: `Person ${at}`,
  avatarUrl: null,
  isMe: false,
}));
const THINGS = ['invoice', 'lease', 'floor plan', 'payslip', 'tax letter', 'poster', 'budget'];

export const measures: Measure[] = [
  {
    name: `the likely holder beside ${ASKS} asks, ms for each letter`,
    async run() {
      // The asks go back from now, one an hour. The firm's number makes each text different, so no
      // two share a cached shape.
      const sent = Array.from({ length: ASKS }, (_, at) => {
        const at_ = new Date(Date.now() - at * 3_600_000).toISOString();
        const text = `the ${THINGS[at % THINGS.length]} of firm ${at}`;
        const targets = [{ ownerId: `p${at % PEOPLE.length}`, status: 'sent', decidedAt: at_ }];
        return { id: `a${at}`, text, createdAt: at_, targets } as TeammateAsk;
      });
      // Each call stops when its time is used up, so it is repeated until the newest asks are
      // read. What is timed below is then the comparing, not the first reading.
      while (!warmHistory(sent));
      const line = 'the invoice of Harbour Studio for March';
      const time = (work: (typed: string) => unknown): number => {
        const began = performance.now();
        // Runs once for each beginning of the line, as if it were typed, and divides the sum by
        // its length.
        for (let end = 1; end <= line.length; end++) work(line.slice(0, end));
        return (performance.now() - began) / line.length;
      };
      // The sorting of all 2000 asks is inside the measure, for each letter.
      const ours = time((typed) => likelyHolders(typed, recentAsks(sent), PEOPLE));
      return {
        ours,
        reference: time((typed) => sent.filter(({ text }) => text.includes(typed))),
        aim: { under: 5 },
      };
    },
  },
];
