// What every device agrees on when it seals, sends and reads. Lengths count characters as JavaScript does.

export const TEAMMATE_LIMITS = {
  /** A file that travels as a stream of the first form. */
  maxFileBytes: 100 * 1024 * 1024,
  maxStreamFileBytes: 20 * 1024 ** 3,
  fileNameMax: 255,
  deviceNameMax: 60,
  /** So many new devices of a person may join within an hour. */
  deviceRegistrationsPerHour: 20,

  /** An ask, and the reason that is given with it. */
  textMax: 500,
  reasonMax: 200,
  /** Words that are added when somebody asks to look again. */
  lookWordsMax: 200,
  lookPlainBytes: 2048,

  /** Answers to a question about a field. */
  answersMax: 12,
  answerEditMax: 200,
  /** Marked places in a text. */
  highlightsMax: 20,
  /** Rows of the offers of all computers together. */
  maxMergedCandidates: 200,
  /** Characters of a remembered ask. */
  sentTextMax: 200,

  /** Files that somebody sends unasked: with one press, and to everybody together. One to two people counts twice. */
  giftBatchMaxFiles: 500,
  giftFilesPerHour: 1000,
  giftFilesPerDay: 5000,
  giftFilesToOnePerHour: 200,
  giftFilesToOnePerDay: 1000,

  mineTextMax: 300,
  mineRootsHardMax: 64,
} as const;
