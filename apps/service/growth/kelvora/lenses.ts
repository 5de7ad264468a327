// What a sample model would say of any company, lens by lens: what has to be true of it, how that can be asked, and the
// cheapest honest test. "IT" stands for the company. The texts are as a model writes them, with its own words for things.
import type { Category, Experiment, Importance } from '#shared/service/growth/kelvora.ts';

/**
 * A lens follows one belief through the loop in script.ts. `believe` turns `belief`, `importance`
 * and `why` into a belief of the company; `chooseQuestion` takes `question`, `ruledOut` and
 * `blocks` when something is to be asked; `designTest` hands out `test` once a question is open. A
 * belief keeps its category and no link to its lens, so that category is the way back here. Two
 * beliefs of one category therefore get the same question and the same test.
 */
export interface Lens {
  /**
   * Goes through `belief.replace('IT', it)`, which replaces the first "IT" in capitals and no
   * later one, so a text should hold it once. "Whoever uses IT can also decide" becomes "Whoever
   * uses the product can also decide" for a company without a website. Leave out the full stop at
   * the end: `rationaleOf` adds one when it quotes the statement.
   */
  belief: string;
  /**
   * Steers which belief `chooseQuestion` takes when none is given: the lowest weight wins, and
   * whatever isn't CRITICAL gets 20 more. IMPORTANT and MINOR weigh the same there. PRICING is
   * spared the 1 that other categories get, so of two unasked CRITICAL beliefs with the same
   * signal, the one about the price comes first. Changing this value can thus change the first
   * question.
   */
  importance: Importance;
  /**
   * Becomes the `signalRationale` of the belief, word for word. "IT" isn't replaced here as it is
   * in `belief`, so the text has to say "it" or do without. The stories in samples/story.ts bring
   * their own reasons and don’t read this one.
   */
  why: string;
  /**
   * Shown in two roles. For the chosen belief it is the question itself, and also the last
   * candidate, with `ruledOut` null. For another lens it is a candidate that lost, shown beside
   * its `ruledOut`. Three such losers are taken, the first in the order of CATEGORIES, so it has
   * to make sense next to any other question. No name is filled in here either.
   */
  question: string;
  /** Why another question comes first. */
  ruledOut: string;
  /**
   * Becomes `blockedDecisions`, and its length is written into the rationale: the three of PRICING
   * give "3 decisions wait for the answer", the single one of ACQUISITION gives "1 decision
   * waits". An empty list would read "0 decisions wait", so name at least one. The array is handed
   * on itself, not a copy.
   */
  blocks: string[];
  /**
   * The criteria are prose for people: `interpret` doesn't read them, but moves a belief by the
   * direction and strength of what was observed. Keep the three apart, and leave no result without
   * a place. With PRICING, four or more of twelve deposits support the belief, none or one weakens
   * it, and two or three can’t tell, which leads to twelve more people. `designTest` returns this
   * very object.
   */
  test: Pick<Experiment, 'title' | 'method' | 'criteria'>;
}

/**
 * The type asks for a lens for each Category, so a new category doesn't compile until it has one
 * here; the lookups by category count on that and check nothing. The order of the entries has no
 * effect, since `believe` and `chooseQuestion` go by CATEGORIES. `Readonly` guards the entries of
 * the record, not what is inside them: whoever changes a `blocks` list or a `test` that was handed
 * out changes it for every company until the service restarts.
 */
export const LENSES: Readonly<Record<Category, Lens>> = {
  PROBLEM: {
    belief: 'The people IT is made for meet the problem every week, and have tried to get rid of it before',
    importance: 'CRITICAL',
    why: 'Nothing in the record shows anybody trying to solve it; a problem that nobody works on is seldom worth money.',
    question:
      'When did the people you build for last try to get rid of this problem by themselves — and what did it cost them, in hours or in money, to give up on it?',
    ruledOut:
      'It can be answered by the same ten talks that the chosen question needs anyway, so it costs nothing to ask it second.',
    blocks: ['What the first page promises', 'Which of the two audiences comes first'],
    test: {
      title: 'Ten people tell how they met the problem last',
      method:
        'Ask ten of them for the last time, never for their opinion. Write down the day, what they did next, and what it cost. Don’t name your product before the end.',
      criteria: {
        sup: 'Seven of ten met it within the last month, and five of these have paid or built something against it.',
        wkn: 'Fewer than four met it within the last month; or most of them shrug, and go on as before.',
        cant: 'Anything between, or when more than three of the ten know you: they are kind to you, and that tells nothing.',
      },
    },
  },
  CUSTOMER: {
    belief: 'Whoever uses IT can also decide to buy it, without asking anybody else',
    importance: 'IMPORTANT',
    why: 'The founder_goal names one person for both. Where they are two, selling takes three times as long.',
    question:
      'Who says yes to the money — the person who opens the product in the morning, or somebody who has never seen it and only sees the bill?',
    ruledOut:
      'Whoever pays will show itself as soon as somebody is asked for money; until then it is only talk.',
    blocks: ['Whom you write to first'],
    test: {
      title: 'Five offers are sent to those who use it',
      method:
        'Send five people who know the product a real offer with a price and a day. Note who answers it, and whom they ask first.',
      criteria: {
        sup: 'Four of five answer by themselves within a week.',
        wkn: 'Three or more pass it on to somebody else.',
        cant: 'Fewer than four answer at all.',
      },
    },
  },
  VALUE: {
    belief:
      'People see what IT does for them within their first use, because the result is something they would have made by hand',
    importance: 'CRITICAL',
    why: 'They reach the OUTPUT step fast; whether they keep what comes out of it is UNKNOWN.',
    question:
      'Do people use the first result as it is, or do they make it again by hand, because they don’t trust what they haven’t made themselves?',
    ruledOut:
      'It needs people who already use the product, and there are too few of them to learn from this month.',
    blocks: ['What is built next', 'Whether the first use needs a guide'],
    test: {
      title: 'Eight first results are followed for a week',
      method:
        'Help eight people to their first result. Ask them a week later to show you where it is now, and what they changed in it.',
      criteria: {
        sup: 'Five of eight have used it for something real.',
        wkn: 'Five or more have made it again, or can’t find it.',
        cant: 'Fewer than six can be reached.',
      },
    },
  },
  PRICING: {
    belief:
      'Customers pay for IT before they have seen all of it, as long as the price is below what an afternoon of their own time costs',
    importance: 'CRITICAL',
    why: 'Everything else leans on it, and nothing has been charged yet. Friendly words are WEAK evidence; a PAYMENT is not.',
    question:
      'Would the people who say that they want this pay for it today — at a price that keeps you in business, and before the parts are built that they ask for?',
    ruledOut: 'A price means little before it is known that somebody wants the thing at all.',
    blocks: ['What the plan costs', 'Whether to hire', 'How long the money lasts'],
    test: {
      title: 'Twelve people are asked for a deposit',
      method:
        'Show twelve people who asked for it what there is, name the price, and ask for a tenth of it now. Give it back to whoever wants it back. Say nothing of a discount.',
      criteria: {
        sup: 'Four of twelve pay the deposit within five days, two of them without a question about the price.',
        wkn: 'One or none of them pays; or those who do ask for something else than what you have shown them.',
        cant: 'Two or three pay: then ask twelve more (the same price, the same words), and count all of them.',
      },
    },
  },
  ACQUISITION: {
    belief: 'One in twenty people who hear of IT from a colleague tries it within a week',
    importance: 'IMPORTANT',
    why: 'The website_url gives no hint of how people get there.',
    question:
      'Where were the last ten people who came to you by themselves on the day before — and would they have found you without the one person who told them?',
    ruledOut:
      'More visitors only help once it is known that some of them stay; until then they are wasted on a leaking bucket.',
    blocks: ['Where the first money for marketing goes'],
    test: {
      title: 'Thirty colleagues get a line from somebody they know',
      method:
        'Ask six people who use it to send one line to five colleagues each, in their own words. Count who comes.',
      criteria: {
        sup: 'Three or more of the thirty try it.',
        wkn: 'Nobody does.',
        cant: 'Fewer than twenty lines are sent.',
      },
    },
  },
  ACTIVATION: {
    belief: 'People get through the first day with IT alone, without a call',
    importance: 'IMPORTANT',
    why: 'Nobody has watched a first day yet, so the signal_rationale is short: nothing is known.',
    question:
      'At which moment of the first day do people stop, look for help and find none — and how many of them come back after it?',
    ruledOut: 'It is about doing a thing better of which it isn’t known yet whether it is the right one to do.',
    blocks: ['Whether somebody answers the telephone'],
    test: {
      title: 'Five first days are watched in silence',
      method:
        'Sit beside five people on their first day. Say nothing. Write down each moment at which they stop.',
      criteria: {
        sup: 'Four of five end the day with something of their own.',
        wkn: 'Three or more give up at the same place.',
        cant: 'They give up at five different places.',
      },
    },
  },
  RETENTION: {
    belief: 'Whoever has used IT for a month would miss it, and comes back by themselves',
    importance: 'CRITICAL',
    why: 'It can’t be known before a month has passed. Until then it stays UNKNOWN, whatever people say.',
    question:
      'If it were gone tomorrow, who would call you before noon — and what would the others use instead, without telling you?',
    ruledOut: 'The answer takes at least a month, and three decisions can’t wait that long.',
    blocks: ['Whether to sell by the year'],
    test: {
      title: 'It is switched off for one morning',
      method:
        'Tell everybody a week before that it pauses for a morning. Count who writes, who calls, and who doesn’t notice.',
      criteria: {
        sup: 'A third of them write or call before noon.',
        wkn: 'Nobody does until the next day.',
        cant: 'It falls on a holiday.',
      },
    },
  },
  COMPETITION: {
    belief:
      'The true rival of IT is a spreadsheet that somebody once made, which costs nothing and is never quite right',
    importance: 'MINOR',
    why: 'The other products in this field are NOT what people leave for it; they leave what they made themselves.',
    question:
      'What would people have to unlearn to change over — and who in their team has made the thing that they would throw away?',
    ruledOut: 'People who have the problem badly enough change over from anything. That has to be known first.',
    blocks: ['Whom you compare yourself with'],
    test: {
      title: 'Six people show what they use today',
      method: 'Ask six people to share their screen, and to do it once as they always do.',
      criteria: {
        sup: 'Four of six open something homemade.',
        wkn: 'Four of six open a product that they pay for.',
        cant: 'They do it differently each time.',
      },
    },
  },
};
