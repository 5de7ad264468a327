// The answers to an assessment, as they are saved and read by whoever grades them.
import { z } from 'zod';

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

/** One question with its answer. */
export const questionResponseSchema = z.object({
  questionId: z.string(),
  question: z.string(),
  /** The keys of the chosen options, or what was written. */
  userAnswers: z.array(z.string()),
  answerOptions: z.array(answerOptionSchema).optional(),
  /** The keys of the right options. */
  answerKeys: z.array(z.string()).optional(),
  /** Left out while nobody has marked the answer. */
  correct: z.boolean().optional(),
  score: z.number().optional(),
  maxScore: z.number().optional(),
  skills: z.array(z.string()).optional(),
});

export const assessmentEntrySchema = z.object({
  schemaContract: z.string().optional(),
  assessmentId: z.string(),
  attemptId: z.string(),
  /** Grows with each save of the attempt. */
  revision: z.number(),
  startedAtUtc: z.string().optional(),
  submittedAtUtc: z.string(),
  userFullName: z.string().optional(),
  score: z.number().optional(),
  maxScore: z.number().optional(),
  /** From 0 to 1. */
  scaledScore: z.number().optional(),
  responses: z.array(questionResponseSchema),
});

export type RubricCriterion = z.infer<typeof rubricCriterionSchema>;
export type AnswerOption = z.infer<typeof answerOptionSchema>;
export type QuestionResponse = z.infer<typeof questionResponseSchema>;
export type AssessmentEntry = z.infer<typeof assessmentEntrySchema>;
