// The answers to an assessment, as they are saved and read by whoever grades them.
import { z } from 'zod';

export const CONTRACT_ID = 'assessmentEntry';
export const CONTRACT_VERSION = 'v1';

/** What a saved entry names as its `schemaContract`. */
export const ASSESSMENT_ENTRY_CONTRACT = `${CONTRACT_ID}@${CONTRACT_VERSION}`;

export const rubricCriterionSchema = z.object({
  /** A stable slug by which results are put together. */
  name: z.string(),
  /** What people read. */
  criterion: z.string(),
  scoreLevels: z.array(z.object({ score: z.number(), description: z.string() })).min(1),
  gradingGuidance: z.string().optional(),
  acceptableEvidence: z.array(z.string()).optional(),
  commonErrors: z.array(z.string()).optional(),
});

export const audioPlaybackSchema = z.object({
  blockId: z.string(),
  plays: z.number().optional(),
  firstPlayedAt: z.string().optional(),
  /** Heard to the end, or abandoned. */
  completedPlayback: z.boolean().optional(),
  /** A block that may be heard once was not played again. */
  onceHonoured: z.boolean().optional(),
  /** Attempts to play such a block again. They are no plays. */
  blockedReplays: z.number().optional(),
});

export const answerOptionSchema = z.object({ key: z.string(), label: z.string() });

export type RubricCriterion = z.infer<typeof rubricCriterionSchema>;
export type AudioPlayback = z.infer<typeof audioPlaybackSchema>;
export type AnswerOption = z.infer<typeof answerOptionSchema>;
