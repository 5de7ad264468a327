// The area "mine": what the person's own windows ask about their own files. Each verb's arguments come as a list.
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import type { AgentCore } from '../agent-core.ts';
import { tryVerbs } from '../answering/try-search.ts';
import type { Verbs } from '../areas.ts';
import { understoodVerbs } from '../understood/understood-verbs.ts';
import { searchVerbs } from './answer-keystroke.ts';
import { askingVerbs } from './ask-own-files.ts';
import { findsVerbs } from './finds.ts';
import { folderVerbs } from './folder-verbs.ts';
import { kinVerbs } from './known-kin.ts';
import { openingVerbs } from './open-file.ts';
import { placeFiles } from './place-files.ts';
import { sendingVerbs } from './send-unasked.ts';
import { sentFileVerbs } from './sent-files.ts';
import { wholeSetVerbs } from './whole-sets.ts';

export function mineVerbs(core: AgentCore): Verbs {
  const placing = placeFiles(core);
  const sending = sendingVerbs(core);
  const answers: MineAnswers = {
    ...searchVerbs(core),
    ...askingVerbs(core),
    ...findsVerbs(core),
    ...sentFileVerbs(core),
    ...openingVerbs(core),
    ...folderVerbs(core),
    ...kinVerbs(core),
    ...understoodVerbs(core),
    ...sending,
    ...placing.verbs,
    // Sending is asked only where placing gives null or undefined for the id. Anything else, also
    // false or a promise, counts as the answer. These two stand after the spreads, so they replace
    // an undo or stop that came with those.
    undo: (id) => placing.undo(id) ?? sending.undo(id),
    stop: (id) => (placing.stop(id) ? undefined : sending.stop(id)),
    ...wholeSetVerbs(core),
  };
  // Spreads the one argument of a call into parameters. What isn't a list calls the verb with
  // none.
  const verbs = Object.entries(answers).map(([name, answer]) => [
    name,
    (given: unknown) => (answer as Answer)(...(Array.isArray(given) ? given : [])),
  ]);
  // The verbs of tryVerbs are added past that wrapper, so they get the argument just as it came,
  // and win over the same name.
  return { ...Object.fromEntries(verbs), ...tryVerbs(core) };
}

type Answer = (...given: unknown[]) => unknown;
