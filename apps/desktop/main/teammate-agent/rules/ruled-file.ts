// A found file, as the rules look at it.
import type { RuledFile } from '#shared/teammate/standing/verdict.ts';
import type { AgentCore, FoundFile } from '../agent-core.ts';

export function ruledFile(core: Pick<AgentCore, 'receiving'>, file: FoundFile): RuledFile {
  const {
    path,
    name,
    kind,
    family,
    papers,
    isAboutPerson,
    sensitive,
    isUnread,
    sha256,
    checks,
    p = 0,
    score = 0,
  } = file;
  const isFlagged = Boolean(sensitive?.length);
  // `p` is the score, or no more than half of it where others fit as well. The score is rounded.
  return {
    path,
    name,
    kind,
    family,
    papers,
    isAboutPerson,
    sensitive,
    isPrivate: isFlagged || isUnread === true,
    // One of another time than was asked for is surely not the one.
    confidence: checks ? 0 : p,
    cameFromOthers: !sha256 || core.receiving.hasCome(sha256),
    detail: { unread: isUnread === true, flagged: isFlagged, close: p < score * 0.75 },
  };
}
