import { type RuleLanguage, wordSet, wordsRe } from './language.ts';

const SEND = 'send|share|give|show|forward|email|mail|hand|release|offer|let|allow';
const SENDING = 'sending|sharing|giving|showing|forwarding|emailing|mailing|handing|releasing|letting|allowing';
const SENT = '(?:be|get|gets|being|getting) (?:sent|shared|given|shown|forwarded|emailed|released)';
const GET =
  'have|has|get|gets|getting|see|sees|receive|receives|access|open|opens|view|views|read|use|take|touch|download|go|goes|leave|leaves';
const ASK = 'ask|asks|asking|asked';
const NOT =
  "don't|dont|do not|doesn't|doesnt|does not|never|needn't|neednt|need not|no longer|nobody|no one|shouldn't|should not|won't|will not";
const LEAVE = 'approval|permission|consent|confirmation|ok|okay|go-ahead|say-so';
const NEED = 'have|has|having|need|needs|needing|want|wants|required|obliged';
const FRIENDS = 'team|teams|teammates?|colleagues?|coworkers?|co-workers?|group|staff|department|office';
const ROLES =
  'accountant|bookkeeper|lawyer|attorney|boss|manager|assistant|secretary|wife|husband|partner|landlord|tenant|agent|broker|adviser|advisor|auditor|banker|brother|sister|mother|father|mom|mum|dad|son|daughter|friend|neighbou?r|contractor|doctor|supplier|vendor|investor|freelancer|designer|intern|teacher';
const MONTHS =
  'january|february|april|june|july|august|september|october|november|december|jan|feb|mar|apr|jun|jul|aug|sept?|oct|nov|dec';
const DAYS =
  'mondays?|tuesdays?|wednesdays?|thursdays?|fridays?|saturdays?|sundays?|weekends?|weekdays?|today|tonight|tomorrow|yesterday';
const SPANS = 'days?|weeks?|months?|quarters?|years?|hours?|minutes?|summer|winter|spring|autumn|fall';
const PAPER =
  'invoice|contract|receipt|file|document|paper|photo|picture|lease|bill|agreement|form|one|thing|stuff|video|spreadsheet|pdf';
const COUNTED = 'one two three four five six seven eight nine ten eleven twelve'.split(' ');
/** Not the month: "invoices from May go to Ben". */
const MAY = `(?<!(?:from|of|in|since|the|for|last|this|until|before|after|by|to|my) )may(?= (?:${SEND}|${GET}|always|also|only|just|ask|be|not|never|still|now)(?![a-z']))`;
const NUMBERS = `${COUNTED.join('|')}|twenty|fifty|hundred|thousand|dozen`;

export const EN: RuleLanguage = {
  freed: wordsRe(
    `no questions asked|(?<=(?:${SEND}|${SENDING}|goes?|leaves?)(?![a-z])[^|=]* )(?:on your own(?: initiative)?|by yourself|(?<=(?:nothing|never|don't|not)(?![a-z])[^|=]* )(?:by (?:itself|themselves)|on (?:its|their) own))|without (?:my|me|us|our) (?:knowing|knowledge)|(?<=(?:${SEND}|${SENDING})(?![a-z])[^|=]* )(?:without|w/o) (?:me|us)(?= *(?:$|[,;.|]))|(?:without|w/o) (?:(?:ever|even|first|always|me|my|you|him|her|them|having|needing|to|being|any|a|the|need|further|prior|waiting|for) ){0,5}(?:${ASK}|check(?:ing)?|approv(?:al|ing|e)|permission|consult(?:ing)?|telling|confirm(?:ation|ing)?|consent|ok|okay|questions?|bothering|prompt(?:ing)?|review(?:ing)?)(?: (?:with me|me|us|first|again|beforehand|for (?:it|them|permission|approval)|(?:every|each) time))*`,
    'g',
  ),
  unasked: wordsRe(
    `(?:don't|dont|do not|never|(?<!(?:don't|dont|do not|never)(?: ever| even)? )(?:stop|quit)|no longer)(?: (?:ever|even|bother|keep|to|always)){0,2} (?:(?:ask|asking) (?:me|us)|(?:check|checking) with (?:me|us)|bother(?:ing)? (?:me|us)|ask(?=\\s*(?:$|[,;.]|just|first|before|again|any ?more|about)))(?: (?:again|any ?more|first|before|about|for(?! now)|(?:when|if)(?! i| we)|every time|each time))*|(?:${NOT}|no)(?: (?:ever|even|one|longer|always|really)){0,2} (?:${NEED})(?: to)?(?: (?:be|ever|even|first|always|bother to|to)){0,3} (?:${ASK}|check with (?:me|us)|wait(?: for (?:me|us|approval|permission))?)(?: (?:me|us|first|before|about|for(?! now)|when(?! i| we)|every time|each time))*|(?:needn't|neednt|need not)(?: (?:ever|even|first)){0,2} ask(?: (?:me|us|first|before|about|for(?! now)))*|(?:${NOT}) (?:need|needs|require|requires) (?:(?:my|any|an|a) ){0,2}(?:${LEAVE})(?: for)?|needs? no (?:(?:more|further) )?(?:${LEAVE})(?: for)?|no (?:${LEAVE}) (?:is |are )?(?:needed|required|necessary)(?: for)?`,
    'g',
  ),
  asks: wordsRe(
    `(?:ask|asks|asking|(?:double[- ])?(?:check|checks|checking) (?:with|w)|consult|tell|notify|warn) (?:me|us)|(?:to|must) go through me|goes through me$|(?:approved|confirmed|checked|reviewed|cleared|released|seen) by me|unless i tell you|(?:have to|must|want to|need to) sign off on|no(?: more)? automatic (?:${SENDING})|(?:${ASK}) (?:first|before)|(?:want|wants|like|need) to be asked|always (?:ask|be asked)|(?:must|has to|have to|should|needs? to)(?: (?:always|first|still)){0,2} ask|(?:confirm|clear|check|run)(?: (?:it|them|this|that|everything|each one)){0,1} (?:with|by|past) me|(?<!(?:has|have|got) )my (?:${LEAVE})|(?:needs?|requires?) (?:${LEAVE})|let me (?:decide|approve|check|confirm|look|review|choose|know)|(?:i|i'll|i'd)(?: (?:will|want to|need to|must|have to|should|always|like to|first|personally|rather)){0,3} (?:decide|approve|confirm|check|ok|okay|review|say (?:so|yes|ok|okay|it's ok)|agree|choose)|i(?:'ve| have)? (?:said|approved|agreed|confirmed|checked|reviewed)|(?:show|send) (?:it |them |each )?(?:to )?me (?:it |them )?first|let me see|(?:rather|prefer)[^|=]* asked me|waits? for (?:me|my (?:${LEAVE}))|by me|i (?:want|need) to see [^|=]* before (?:it|they|you)|hold back|held back|on hold|hold on to|^(?:please |always )*hold|wait for me`,
  ),
  refuses: wordsRe(
    `(?:hide|hides)(?: [^\\s|=,;]+){1,6}? from|(?:keep|keeps)(?: [^\\s|=,;]+){1,6}? (?:from|out of)|(?:is|are) blocked from|^(?:please |always )*say no|(?<=[,;:] )say no$|^hands off|(?<=[,;:] )hands off$|^no (?:more )?(?:access|(?:${PAPER})s?) for [a-z]+$|(?<=: )(?:never|nothing|nobody)$|(?:is|are|it's)(?: strictly)? forbidden|(?:is not|isn't|are not|aren't) (?:allowed$|for (?:anyone|anybody))|no business in|(?:get|gets) nothing(?! but)|(?:is|are) not to (?:${GET})|for my eyes only|(?:is|are) only for me|only i (?:can|may|should|get)|(?:is|are) nobody's business|(?:never|mustn't|must not|cannot|can't|cant|can not|may not|shouldn't|should not|won't|will not|isn't allowed|is not allowed|aren't allowed|are not allowed|not allowed|doesn't|does not|no longer|nobody|no one|nothing|none|(?:don't|do not|never) want)(?: [^\\s|=,;]+){0,6}? (?:${SEND}|${SENDING}|${SENT}|${GET}|ask)|(?:don't|dont|do not|stop|refuse to|not)(?: [^\\s|=,;]+){0,3}? (?:${SEND}|${SENDING}|${SENT})|(?:keep|keeps)(?: [^\\s|=,;]+){1,6}? (?:private|secret|confidential|to myself|hidden|here|locked)|(?:under|in) no (?:circumstances?|case)|off limits|^(?:please )?never any(?:thing)?|^no [a-z ]{2,30} (?:for|to) (?:anyone|anybody|strangers|outsiders)|^(?:please |always )*lock|(?:stays?|remains?) (?:private|secret|here|with me)|no (?:permission|access|right) to|^(?:please |always )*(?:refuse|decline|reject|deny|block)|(?:are|is) (?:strictly )?(?:private|confidential|secret)$|block (?:access|sending|sharing)`,
  ),
  negates: wordsRe(
    "never|no(?! (?:need|one|matter|problem|worries|exceptions?|doubt|questions?|more))|not(?! (?:only|just|a problem))|nobody|no one|nothing|none|cannot|stop|nor|neither|rarely|seldom|hardly|barely|can't|cant|mustn't|shouldn't|won't|isn't|aren't|doesn't|don't(?! (?:forget|worry|mind|hesitate))|dont",
  ),
  always: wordsRe(
    `(?:can|may|could|should|will|gets?|(?:is|are) (?:allowed|free|welcome) to)(?: (?:also|just|still)){0,2} always|(?:can't|cannot|not|won't) always|always(?: (?:also|just|please)){0,1} (?:can|may|gets?|${SEND}|be (?:sent|given|shared)|has access|have access|(?:allowed|free|welcome) to)|(?:from now on|going forward|from here on)(?=[^|=]* (?:${SEND}|${GET}|${SENT}))|(?:can|may|(?:is|are) allowed to)(?= [^|=]* (?:any ?time|whenever (?:he|she|they|you) (?:wants?|needs?|asks?|likes?)))|(?:automatically|auto-?)(?=[^|=]* (?:${SEND}|${GET}|${SENT}|approve|answer))|(?:${SEND}|${GET}|${SENT}|approve|answer)(?=[^|=]* automatically)|auto-?(?:send|share|approve|answer)|(?:stop|quit)(?= (?:${SENDING}) [^|=]*automatically)|(?<=(?:to|for) [^|=]* )automatically$`,
  ),
  rest: wordsRe('(?:everything|anything|all|whatever) else|the rest|(?:all )?the others'),
  conditions: wordsRe(
    '(?:as long as|so long as|unless|until|till|provided|providing|though|although)(?: [^,;|=]*)?',
    'g',
  ),
  butNot: /^(?:just |only |maybe |please |though )*not | not$/,
  butNever: /^(?:never|no(?! (?:exceptions?|problem|matter|need|worries))) | never$/,

  toMe: wordsRe(
    `(?:${SEND}|get|bring|find|fetch) (?:me|us)(?! (?:first|see|decide|approve|check|confirm|look|review|choose|know))|(?:to|(?<!(?:stays?|remains?|checks?|checking) )with) (?:me|us)(?! (?:first|before))|(?:^|[,;] )(?:i|we|i've|we've)(?: (?:also|just|really|still)){0,2}(?: (?:can|may|could|should|can't|cant|cannot|never(?! want)|don't(?! (?:want|think|like))|didn't|do not(?! (?:want|think|like))|always|(?:need|want to (?:have|see|get))(?![^|=]* before (?:it|they|you) )))`,
  ),
  leads: wordSet(
    'to not let allow allows give gives giving letting send sends sending show shows showing share sharing forward forwards email mail hand offer lend permit trust block make makes when whenever if once only just also both even either want wants like prefer',
  ),
  leadsUpTo:
    /(?<![a-z])(?:(?:share|shares|sharing|shared)(?![a-z])[^|=]*(?<![a-z])with|(?:fine|ok|okay|happy|comfortable) with|(?:asks|requests?)(?: for [^|=]*)? (?:from|by)|(?:hide|keep)(?![a-z])[^|=]*(?<!away )from|(?:^|[^a-z])keep)(?: (?:my|our|the|only|just|both))?$/,
  times: /^(?!)/,
  articles: wordSet('the my our a an mr mrs ms miss dr'),
  openers: wordSet(
    'can could may might will would should must do does did is are has and or then so also that please yes ok okay on now forward future sure mean say means think well actually if when whenever once because while time before today tonight tomorrow',
  ),
  gives: wordSet('give gives giving send sends sending show shows share forward email mail hand offer'),
  maybeLeads: wordSet('for'),
  misleads: wordSet(
    'outside beyond but except excluding besides from about of by re regarding called named in ask asking at mr against',
  ),
  acts: wordSet(
    "no allowed can may could might should must will would gets get is isn't are aren't has have needs need doesn't don't needn't never always asks ask wants want also can't cannot won't mustn't shouldn't only automatically just still receives sees too as",
  ),
  joins: /^\s*(?:,|&|(?:,\s*)?(?:and|or|plus|nor)(?: also| maybe)?)\s*$/,
  you: /(?<=(?:to|with|send|give|let|allow|show|share) )you(?![a-z'])|(?<![a-z'])you(?= (?:and|or) [a-z]+ (?:can|may|get)(?![a-z]))|(?<![a-z'])you(?= (?:(?:can|may|could|always|also|just|never|must|won't|can't) ){1,3}(?:have|get|see|receive|take|access|open|view|read|download|ask)(?![a-z])| get | =)/g,
  they: /(?<![a-z'])(?:he|she|they|him|her(?! [a-z]))(?![a-z'])|(?<=(?:to|let|allow) )them(?![a-z'])/g,
  team: wordsRe(
    `(?:(?:my|our|the|your|this) )?(?:(?:whole|entire) )?(?:${FRIENDS})(?: members?)?|(?:everyone|everybody|anyone|anybody|people|members|all) (?:in|on|at|from|of) (?:my|our|the) (?:(?:whole|entire) )?(?:${FRIENDS})`,
    'g',
  ),
  someone: wordsRe('someone(?: else)?|somebody(?: else)?|people|others|strangers|outsiders', 'g'),
  anyone: wordsRe(
    'anyone(?: else)?|anybody(?: else)?|everyone(?: else)?|everybody(?: else)?|no one(?: else)?|nobody(?: else)?|whoever asks|any person',
    'g',
  ),
  narrows:
    /^ (?:in|from|at|on|of|who|with|working|under)(?: [\w'-]+){1,4}?(?= (?:can|may|could|should|gets?|must|has|have|needs?|doesn't|never|always|asks?)(?![a-z'])|\s*(?:$|[,;|=]))/,
  firms: wordsRe(
    '(?:(?:my|our|the|any|all|other) )?(?:clients?(?: firms?)?|firms|customers|companies|businesses)',
    'g',
  ),
  role: wordsRe(
    `(?<=(?:^|[,;] |(?:to|with|let|allow|give|send|show|when|if|whenever|and|or|email|forward) ))(?:my|our|the|his|her|their) (?:[a-z]+ )?(?:${ROLES})(?=$|[,;.|]| (?!(?:letters?|papers?|files?|documents?|bills?|notes?|reports?)))`,
    'g',
  ),
  subject: new RegExp(
    `^(?:(?:please|ok|okay|and|but|also|always|only|just|so|yes|when|whenever|if|from now on)[ ,]+)*([a-z][\\w'.-]*(?: [a-z][\\w'.-]*){0,7}?) (?:can|may|could|should|gets?|must|needn't|doesn't|has|have|needs?|never|always|asks?|is|are)(?![\\w'])(?! (?:(?:always|also|just|only|now) )*(?:go|leave|${SENT}))`,
  ),
  to: /(?<![a-z'])(?:to|with|let|allow|whenever|when|if)\s+(?:(?:my|our|the|mr|mrs|ms|dr)\.? )?([a-z][\w'.-]*(?: [a-z][\w'.-]*(?=$|[,;.|]))?)/,
  namesAreWords: false,
  subjects:
    /^(?:can|may|should|could|might|will|must)(?: (?:always|also|just|only|now|still))? (?:have|get|see|take|receive|open|access|read|view|use|download)(?![a-z])|^gets (?!sent|shared)/,
  nobody: wordSet(
    "i i'm i'd i'll i've let if when whenever you he she it we they this that there who no nobody everyone everybody anyone anybody someone somebody people team just please also always never only and but so then now",
  ),
  notAName: wordsRe(
    `^(?:it|its|it's|them|him|her|he|she|they|you|myself|ourselves|himself|herself|themselves|i|we|us|me|mine|this|that|these|those|there|what|which|who|all|any|every|each|some|can|may|could|will|must|gets?|no|not|never|none|nothing|everything|anything|files?|documents?|papers?|stuff|things?|asks?|asking|requests?|be|have|has|see|get|go|do|don't|use|take|access|open|view|read|receive|need|know|keep|make|stop|refuse|decline|reject|deny|block|hold|${LEAVE}|approve|decide|confirm|check|agree|choose|review|${SENDING})`,
  ),

  plain: wordSet(
    `vyr forbidden business lot lots that isn't aren't better double double-check hide hides say says saying tell tells telling know knows knowing pls plz thx b4 beforehand anymore definitely absolutely strictly seriously kindly actually honestly personally manually explicitly generally normally usually certainly clearly totally completely entirely under any circumstances circumstance literally something look looks looking pass passes a an the my our your its of all any each every both also too just please always only ever even now on then so it them they he she him we us i me you to with for from in at by and or can may could might should would will shall must do does did is are be been being get gets getting got have has had having see sees seeing view access open opening take takes taking use read receive receives receiving download send sends sending sent share shares sharing shared give gives giving given show shows showing shown forward forwarding email emailing mail hand over offer let lets allow allows allowed permit permitted free welcome go goes going out ask asks asking asked asked need needs needed want wants request requests requested file files document documents doc docs paper papers paperwork stuff thing things item items copy copies folder folders directory whatever whenever when if once anything everything nothing here there up straight directly right away immediately freely automatically auto never not no one nobody none don't dont doesn't can't cannot mustn't shouldn't won't yes ok okay thanks thank oh hey hi that's fine well as soon again anytime time any-time back today's kind kinds type types sort sorts keep ones hold held lock private secret locked until before after first me us approve answer answers answered stop but still really simply folder's inside within under containing called named titled labelled labeled marked about regarding concerning what where which who how why did more than leave leaves stay stays remain remains wait waits grab grabs myself ourselves block refuse decline reject deny else trust rule rules remember note permission people person persons someone somebody outside it's let's etc he's she's they're what's whole entire able hopefully i'd i'll i'm like feel sure happy glad problem auto-send auto-share auto-approve prefer make `,
  ),
  narrowsGiven: wordSet(
    'forbidden business lot lots better double hide hides say says saying tell tells telling know knows knowing circumstance circumstances',
  ),
  everything: wordsRe(
    'everything|anything|nothing|(?:all|any|every)(?: of)?(?: (?:my|our|the|his|her|their))?(?: (?:shared|other))? (?:files?|documents?|docs?|papers?|stuff|things?)|whatever(?: [a-z@]+)? (?:needs?|wants?|asks?|requests?)',
  ),
  remarks:
    /^ *(?:so |but |as )?(?:i|i'm|i'd|we|we're|it|it's|its|let's|that's|this|there|there's|he|he's|she|she's|they|they're|be|don't be)(?![a-z'])/,
  tells: wordSet(
    'about with called named titled marked labelled labeled regarding concerning mentioning mentions containing contains for from of in inside within under on',
  ),
  wants: wordSet('wants want asks ask requests request needs need gets get'),
  joint: /[|=@#,;/&+()]+|(?<![a-z'])(?:and|or|plus|nor)(?![a-z'])/g,
  inside: wordSet('in inside within under he she they who that which i we you was were is are'),
  sources: wordSet('in inside from within under folder folders'),
  folder: /^ (?:folders?|directory)(?![a-z])/,
  singular,
  oneThing: wordsRe(
    '(?:his|her|their|your)(?: own)?(?: [a-z-]+)? (?:invoice|receipt|contract|agreement|bill|photo|picture|video|file|document|pdf|spreadsheet|presentation|paper|form|report|lease|letter)s?|(?:this|that|these|those|the same|the other)(?! (?:month|year|week|quarter|way|is|are|can|may|should))|(?:the|one) (?:invoice|receipt|contract|agreement|bill|photo|picture|video|file|document|pdf|spreadsheet|presentation)(?!s)',
  ),
  cap: wordsRe(
    `(?:(?:at most|up to|no more than|not more than|max(?:imum)?(?: of)?|only|limit(?:ed)? to|with a limit of) )?(\\d{1,4}|${COUNTED.join('|')})(?=(?: [a-z-]+){0,3}? (?:(?:a|per|each|every) day|daily))`,
  ),
  numbers: COUNTED,
  limits: wordsRe(
    `(?:except(?:ing)?(?: for)?|excluding|exclude|unless|until|till|apart from|aside from|other than|besides|outside|beyond|instead|rather|save for|provided|providing|though|although|as long as|so long as|in case|as of|starting|beginning|during|while|once|since|after|before|between|because|if|when|whenever|(?:everyone|everybody|anyone|anybody|everything|anything|all|nothing|nobody|no one|none) but|minus|only (?:on|for|at|in case)|without)(?: [^,;|=@#]*)?|(?<=(?:${PAPER})s? )(?:that |which )?(?:i|we|he|she|they|you)(?:'ve|'d| have| has| had)? (?!(?:can|may|could|should|has to|${NEED}|asks?|requests?|likes?)(?![a-z]))[a-z]+|(?:who|whose) [a-z]+|(?<!(?:can|may|to|could|always|just) )open(?= (?:${PAPER})s?(?![a-z]))|(?<!(?:be|gets?|being|are|is) )(?:shared|sent|given|shown|forwarded|received|held|locked|free|marked|labell?ed|titled|more)(?= (?:${PAPER})s?(?![a-z]))|(?:cheap|bigg|small|larg|high|low|long|short)est|(?<!you )(?:can|may|could|should) (?:also |always |just )?(?:share|send|forward|email|mail|hand|release|give|show|offer|print|pay|edit|delete|sign|change|move|rename|publish|post|sell)|for now|temporarily|sometimes|occasionally|now and then|at (?:night|times)|urgent(?:ly)?|emergenc(?:y|ies)|(?:in )?my absence|with the exceptions?(?: [^,;|=@#]*)?|this once|just once|one time|(?:this|last|next|past|current|previous|coming|every|each|a|the)(?: \\w+)? (?:${SPANS})(?:'s)?|(?:${SPANS})'s|annual|monthly|weekly|quarterly|yearly|(?:${DAYS})(?:'s)?|(?:${MONTHS})(?:'s)?(?! (?:can|may|gets?|must|should|needs?|doesn't|always|never)(?![a-z]))|march(?:'s)?|may(?:'s)?(?! (?:can|gets?|must|should|needs?|doesn't|and))|christmas|easter|holidays?|vacation|recent|latest|newest|oldest|older|newer|new|old|current|(?:under|over|above|below|less than|more than|cheaper than|at least|at most|up to|bigger than|smaller than|larger than|worth)(?: [^,;|=@]*)?|small|big|large|some|a few|few|certain|several|most|half|(?<!as )soon|first|second|third|last|next|single|specific|other|(?<!no )(?:${NUMBERS})|(?<!w-?)(?!1099|1040)[$€£¥]?\\d[\\d.,]*(?:k|m|%|st|nd|rd|th)?`,
    'g',
  ),
  narrowing: /(?:[,;] *(?:(?:but|and|though) )?|(?<![a-z])(?:but|and|though) )(?:only|just)(?= )/g,
  exceptions: wordsRe(
    `(?:except(?:ing)?(?: for)?|excluding|apart from|aside from|other than|besides|save for|(?<=(?:thing|one|body|all) )but)(?: [^,;|=@#]*?)?(?= (?:can|may|${GET}|should|must|to)(?![a-z])|\\s*(?:$|[,;|=@#]))`,
    'g',
  ),
  harmless: wordsRe(
    `(?<= (?:is|are)(?: strictly)? )(?:private|confidential|secret)$|for (?:[a-z]+ ){1,2}reasons?|before (?:any|each|every) (?:transfer|send)|(?<=@ )is an? [a-z]+(?: now)?(?= *,)|(?<=[\\d|](?: [a-z-]+){0,3}? )(?:(?:a|per|each|every) day|daily)|from now on|going forward|from here on|in (?:the )?future|(?:from|on|off|leaves?|leaving) (?:my|our|this) (?:computer|laptop|pc|mac|machine)|right now|(?:at )?any ?time|every time|each time|all the time|as soon as (?:he|she|they|you) asks?|(?:when|whenever|if|once|as soon as|every time|each time)(?: (?!(?:[a-z]+ly|only|this|next|until|except|never|not|no|some) )[\\w@'-]+){1,3} (?:asks?|requests?|needs?|wants?|likes?)(?: (?:me|us))?(?: for)?|(?:when|if) asked|on request|no matter what|by (?:himself|herself|itself|themselves)|on (?:his|her|their) own|off limits|${MAY}|^may(?= [a-z]+ (?:have|get|see|open)(?![a-z]))|before (?:sending|sharing|giving|you send|you share|it goes|they go|anything goes)|first|once and for all|this is|(?:no|without) exceptions?|of course|(?:is|are) (?:my|our) (?:${ROLES})|^(?:(?:please|also) )?(?:(?:add|make|set|create)(?: up)? )?(?:(?:a|another|my|the) )?(?:new )?(?:rule|remember|note|reminder)(?: that)?|(?:it's|it is|i'm|i am) (?:ok|okay|fine|alright|all right|happy)(?: (?:if|when|that|to|with|for))?|feel free to|go ahead and|make sure(?: that)?|(?<=(?:keep|keeps|stays?|remains?) (?:[^|]* )?)(?:private|secret|confidential)`,
    'g',
  ),

  breaks: /\s*(?:[,;]\s*)?\b(?:but|and|while|whereas|or)\b\s*|\s*[,;]\s*/g,
  leadsOn: /^(?:when|whenever|if|every time|each time|once|as soon as) /,
  hangs: new RegExp(
    `(?<![a-z])(?:before|when|whenever|if|time|that|want|wants|like|think|whether) (?!${SENDING})[a-z'-]+(?:,? [a-z'-]+)?$`,
  ),
  begins: new RegExp(
    `^(?:(?:please|also|then|always|just|only) )*(?:(?:${SEND}|ask|hold|keep|lock|stop|don't|dont|do not|never|not|no) |(?:[a-z][\\w'.-]* ){1,4}?(?:can|may|could|gets?|must|should|needn't|doesn't|don't|can't|cannot|has to|have to|needs?|never|always)(?![a-z'])|[a-z' -]{2,30} not$)`,
  ),
  freeing: 'without asking',

  toSomebody: new RegExp(` (?:to|with) (?!(?:${GET}|be|${SEND}|${ASK}|know|the (?:same|next)) )`),

  dismisses: /^(?:never ?mind|don'?t worry|no worries)(?![a-z0-9])/,
  wonders:
    /^(?:and |so |but )?(?:(?:who|why|did|didn't|does|has|was|were|list (?:everything|what|all)|when (?:did|was|were|does|do))(?![a-z'])|remind me|how (?!about)|(?:can|could|may|should|do|did|am) (?:i|we) |(?:what|which)(?![a-z]).*\?$|(?:please )?(?:find|search|look for|where|i'm looking for|i am looking for) [^.;!?]*.$)/,
  reports:
    /^(?!(?:if|when|whenever|once|any|anything|whatever|every|each|all) )(?:[a-z'-]+ ){1,3}?(?<!(?:be|gets?|are|is|being|getting) )(?:got|sent|took|received|gave|saw|had|takes|wants?|thinks?|keeps|says|said|expects?|hates?)(?![a-z'])(?!.* (?:can|may|could|should|will|gets?|always|send|give|let|share)(?![a-z']))|^(?!i )(?:[a-z'-]+ ){1,2}?(?:asked|says|said|thinks?|wonders?|believes?|claims?|would (?:like|love)|used to)(?![a-z'])/,
  nowAsk: wordsRe(
    `^(?:what|where|which|who|how|why|did|does|is|are|was|were|has|have)|(?:can|could|would|will) you|(?:please |just )?(?:${SEND}|get|bring|find|fetch) (?:me|us)(?! (?:first|see|decide|approve|check|confirm|look|review|choose|know))|i (?:need|want)(?! (?:to|you|[a-z]+ to) )|i(?: am|'m) looking|looking for|where(?:'s| is| are)|do (?:you|we) have|find|search|^what's`,
  ),
  nounStart:
    /^(?:the |a |an |my )?(?:latest |last |signed |new |old )?(?:invoice|contract|agreement|receipt|letter|policy|document|file|report|lease|form|note|email|guide|template|article|song|photo|picture|video|presentation)(?![a-z0-9])(?! (?:can|may|should|must|never|always|is|go|goes)(?![a-z]))/,
  fileFrame: wordsRe(
    '(?:file|document|letter|contract|agreement|policy|email|paper|page|clause|note|form|pdf|one|template) (?:that|which|where|about|called|named|titled|saying|says|with the (?:words?|title|text))',
  ),
};

/** Titles say "Lease 2026" where people say "leases". Names stay as they are. */
function singular(words: string): string {
  return words
    .replace(/'s$/, '')
    .replace(/(?<=(?:^| )[a-z-]{2,})ies$/, 'y')
    .replace(/(?<=(?:^| )[a-z-]{2,}[^sui]|[A-Z]{2})s$/, '');
}
