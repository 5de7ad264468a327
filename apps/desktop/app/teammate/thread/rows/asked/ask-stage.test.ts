/*
 * Checks which single word askStageAttr gives for an ask's own status taken together with the
 * statuses of its targets.
 */
import { expect, test } from 'vitest';
import type { TargetStatus, TeammateAsk } from '#shared/teammate/records/asks.ts';
import { target } from '../../scripted/records.ts';
import { askStageAttr } from './ask-stage.ts';

// The rows pin the precedence: one side that is 'sent' makes the ask 'arrived' even beside a
// declined one, and an open ask whose sides are all cancelled reads 'expired'.
test.each<[TeammateAsk['status'], TargetStatus[], string]>([
  ['OPEN', [], 'sent'],
  ['EXPIRED', [], 'expired'],
  ['CANCELLED', ['sent'], 'cancelled'],
  ['OPEN', ['sent', 'declined'], 'arrived'],
  ['EXPIRED', ['declined', 'waiting'], 'expired'],
  ['OPEN', ['expired', 'expired'], 'expired'],
  ['OPEN', ['declined', 'expired', 'cancelled'], 'declined'],
  ['OPEN', ['cancelled', 'cancelled'], 'expired'],
  ['OPEN', ['declined', 'waiting'], 'delivered'],
])('an ask that is %s, its sides %j, is "%s"', (status, sides, stage) => {
  const targets = sides.map((side, at) => target(`t${at}`, { status: side }));
  expect(askStageAttr({ status, targets })).toBe(stage);
});
