// What a newcomer said about sending before there was anybody to keep it: the topics to be asked about, and a rule in
// their own words.

export interface RulesRequest {
  topics: readonly string[];
  /** As they were typed: a rule that is cut short may say more than was meant. */
  words: string;
}

/** Null when nothing was said. */
export function rulesRequest(topics: readonly string[], words: string): RulesRequest | null {
  const said = {
    topics: [...new Set(topics.map((topic) => topic.trim()))].filter(Boolean),
    words: words.trim(),
  };
  return said.topics.length > 0 || said.words ? said : null;
}
