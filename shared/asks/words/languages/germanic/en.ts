/*
 * Supplies the English vocabulary used to interpret a request for a document, from greetings and
 * request openers to file kinds, relative dates, statuses, limits and exclusions. It is pure data:
 * no function runs here, and the only import is a type, which is erased before execution, so the
 * exported literal is exactly what importers receive. The lists are compact strings that share one
 * small notation of pipes, brackets, semicolons and placeholders. They overlap on purpose in
 * places, so the reading of a word depends on the phrase around it and on which list is consulted.
 */
import type { WrittenLanguage } from '../../lexicon.ts';

/**
 * Bracketed choices multiply quickly. The first `frame` entry combines four modal verbs, three
 * spellings of you, five softeners and fifteen verbs before `me`, which makes 4 × 3 × 5 × 15 = 900
 * phrases. The next entry repeats it without the softener and adds 4 × 3 × 15 = 180. One more verb
 * in the first entry alone would add 60 phrases. Since there is no mark for an optional word, a
 * verb that should work both with and without `please` has to be added to both entries.
 */
export const en: WrittenLanguage = {
  id: 'en',
  boundary: 'word',
  scripts: 'Latin',
  plural: { endings: 's|es', not: 'avi|audio|music|footage|minutes|slides|notes|news|markdown|code' },
  marks:
    'the|and|please|with|from|where|what|which|when|that|this|have|need|want|looking|find|send|show|give|about|just|would|could|thanks|those|these|there|their|your|our|mine|anything|something|everything|someone|latest|newest|signed|last|yesterday|today',
  stop: 'a|an|the|and|or|of|to|in|on|at|by|for|from|with|without|into|onto|over|under|up|down|out|off|about|as|is|am|are|was|were|be|been|being|it|its|this|that|these|those|there|here|i|me|my|mine|myself|we|us|our|ours|you|your|yours|he|him|his|she|her|hers|they|them|their|theirs|who|whom|whose|which|what|when|where|why|how|do|does|did|done|doing|have|has|had|having|can|could|would|should|will|shall|may|might|must|not|no|nor|so|than|then|too|very|just|also|only|any|some|all|both|each|every|few|more|most|other|such|same|own|again|once|now|ever|still|yet|if|but|because|while|until|after|before|during|between|through|against|above|below|im|ive|id|dont|doesnt|didnt|cant|couldnt|wont|whats|wheres|thats|theres|lets|please|thing|things|stuff|one|ones|got|get|last',
  filler:
    "please|pls|plz|kindly|thanks|thank you|thanks [a lot|so much|in advance]|many thanks|thx|ty|cheers|hi|hey|hello|hi there|hey there|good [morning|afternoon|evening]|asap|when you [can|get a chance|have a minute|have time]|[when|whenever] you have [a sec|a second|a moment|a few minutes|two minutes|five minutes]|whenever you can|when you get a [moment|minute|sec|second]|if you [can|could|have it|have them|don't mind]|if possible|if you still have [it|them]|by any chance|real quick|quickly|quick question|sorry|sorry to bother you|just|maybe|ok|okay|um|uh|actually|right now|for me|to me|would be great|i think|i guess|i believe|you know|or something|or whatever|somewhere|on my [computer|laptop]|no rush|urgently|it's urgent|asap please|much appreciated|appreciate it|cheers mate|thanks [mate|man|bro|dude|buddy]|hey [mate|man|bro|dude|buddy]",
  frame:
    "[can|could|would|will] [you|u|ya] [please|pls|kindly|just|quickly] [send|share|find|show|give|get|forward|email|grab|pull up|dig up|pass|drop|attach|upload] me|[can|could|would|will] [you|u|ya] [send|share|find|show|give|get|forward|email|grab|pull up|dig up|pass|drop|attach|upload] me|[can|could|would|will] [you|u|ya] [please|pls|kindly|just] [send|share|find|show|get|forward|email|grab|pull up|dig up|pass|attach|upload]|[can|could|would|will] [you|u|ya] [send|share|find|show|get|forward|email|grab|pull up|dig up|pass|attach|upload]|[can|could|may] i [please|pls|just] [have|get|see|grab]|[can|could|may] i [have|get|see|grab]|[can|could] we [have|get|see]|[send|share|show|give|get|forward|email|grab|pass|hand|shoot|ping|drop|fetch] me|[send|find|fetch|search for|look for|look up|pull up|dig up|locate|retrieve]|[send|forward|email|pass] [it|them] [over|along]|i [need|want|would like|am looking for|was looking for|lost|can't find|cannot find|have to see|have to find]|i really need|i'm [looking for|after|searching for|trying to find|missing]|i'd [like|love|need] [to see|to have|to get|to find]|i'd like|i'd love|we [need|want|are looking for]|we're looking for|looking for|searching for|trying to find|need|want|wanna see|gimme|lemme see|let me [see|have]|do you [have|still have|happen to have|know where]|do we [have|still have]|have you got|you got|got|have you [seen|still got]|any chance you have|is there|are there|isn't there|aren't there|where's|where [is|are|did i put|did i save|did we put|can i find|do i find|do we keep]|what [is|are]|what's|which [is|are]|who has|does anyone have|has anyone got|anybody got|the one [with|from|about|where|that]|the ones [with|from|about|where|that]",
  monthNumber: 'month {N}',
  months: ';;;;;;;;Sept;;;',
  monthCue: {
    endings: "s|'s|ish|-ish",
    before:
      'in|since|until|till|til|by|before|after|during|last|this|next|past|early|mid|late|from|of|every|each|between|through',
    after:
      'invoice|invoices|bill|bills|statement|statements|payslip|payslips|paystub|paystubs|rent|report|reports|receipt|receipts|payment|payments|newsletter|schedule|calendar|budget|payroll|timesheet|salary|this|last',
  },
  quarter: 'Q{N}|quarter {N}|{N} quarter|{N}[st|nd|rd|th] quarter|{N} qtr|{N}[st|nd|rd|th] qtr|qtr {N}|{N}Q',
  quarterWord: 'quarter|qtr|quarterly',
  rel: {
    lastYear:
      'last yr|past year|previous year|prior year|the year before|year ago|a year ago|lst year|last calendar year',
    thisYear: 'this yr|current year|this calendar year|year to date|ytd|so far this year',
    nextYear: 'next year|next yr|coming year|the coming year',
    lastMonth: 'past month|previous month|prior month|the month before|a month ago|last mth|lst month',
    thisMonth: 'current month|this mth|month to date|so far this month',
    nextMonth: 'next month|next mth|coming month|the coming month',
    lastWeek: 'past week|previous week|the week before|a week ago|last wk|lst week|the other week',
    thisWeek: 'current week|this wk|so far this week',
    nextWeek: 'next week|next wk|coming week',
    lastQuarter: 'past quarter|previous quarter|prior quarter|last qtr',
    thisQuarter: 'current quarter|this qtr|quarter to date|qtd',
    yesterday: 'yday|yest|ystd|last night',
    today: 'tonight|this morning|this afternoon|this evening|earlier today|just now',
    tomorrow: 'tomorrow|tmrw|tmr',
    dayBeforeYesterday: 'the day before yesterday|day before yesterday|two days ago|the other day',
    lastWeekend: 'last weekend|past weekend|over the weekend|at the weekend',
    thisWeekend: 'this weekend',
  },
  kinds: {
    photo:
      'photo|photograph|picture|pic|image|selfie|snap|snapshot|headshot|mugshot|portrait|polaroid|photo album|camera roll|jpg|jpeg|png|heic|heif|webp|gif|tiff|raw photo|img|photie',
    screenshot:
      'screenshot|screen shot|screen-shot|screencap|screen cap|screen grab|screengrab|screenie|screen capture|print screen|printscreen|snip',
    video:
      'video|vid|movie|film|clip|video clip|movie clip|footage|reel|screen recording|screencast|time lapse|slow mo|mp4|mov|mkv|avi|webm|home video|vlog|timelapse',
    audio:
      'audio|audio file|song|track|music|voice memo|voice note|voice message|voicemail|podcast|mp3|wav|m4a|flac|aac|ogg|sound file|tune|voice clip',
    recording: 'recording|recorded call|call recording|meeting recording|zoom recording',
    pdf: 'pdf|pdf file|pdf copy|scan|scanned copy|scanned document',
    doc: 'doc|docx|word doc|word document|word file|ms word|microsoft word|google doc|document|letter|write-up|writeup|memo|essay|manuscript|paper|handout',
    sheet:
      'spreadsheet|spread sheet|excel|excel file|excel sheet|google sheet|worksheet|workbook|xls|xlsx|csv|csv file|sheet|budget sheet|tracker|pivot table',
    slides:
      'slides|slide|deck|slide deck|slideshow|slide show|presentation|powerpoint|power point|ppt|pptx|keynote|pitch deck|pitch|google slides|preso',
    text: 'text file|txt|txt file|notes|note|markdown|markdown file|readme|plain text',
    code: 'source code|code|script|code file|repo|repository|notebook|jupyter notebook|snippet|python script|sql query|source file|html file|json|json file',
    archive: 'zip|zip file|archive|rar|7z|tar|tarball|compressed file|zipped folder|zipped file|backup file',
    email: 'email|e-mail|mail|mail thread|email thread|message thread|eml|email chain',
  },
  kindTokens: {
    photo: 'pics|pic|pix|imgs|img|photos|fotos|selfies|snaps|piccies',
    screenshot: 'ss|sshot|screenies|screencaps|screengrabs|snips|scrnshot',
    video: 'vids|vid|clips|movs|mp4s|reels',
    audio: 'mp3s|songs|tracks|voicenotes|vm',
    pdf: 'pdfs|scans',
    doc: 'docs|docx',
    sheet: 'xls|xlsx|csvs|sheets',
    slides: 'ppt|ppts|pptx|decks',
    archive: 'zips|zip',
  },
  notKinds:
    'swift code|transcript|photo id|photo identification|picture book|picture frame|photo shoot invoice|photo booth|photo credit|photography contract|photographer|image rights|image license|video call|video conference|video game|video card|video interview|film school|film festival|sound system|music school|music lesson|music festival|track record|track and field|audio book|code of conduct|dress code|zip code|zipcode|area code|promo code|discount code|postal code|tax code|qr code|access code|door code|building code|discount code|paper work|paperwork|toilet paper|wall paper|wallpaper|balance sheet|time sheet|timesheet|fact sheet|data sheet|bed sheet|cheat sheet|term sheet|slide out|deck chair|pool deck|gmail password|gmail login|gmail account|password for gmail|password to gmail|email password|email login|email account|password for email|email address|mail address|mailing address|mailing list|mail box|mailbox|mail carrier|bank note|promissory note|doctors note|doctor note|sick note|credit note|delivery note|note to self|document number|paper cut|movie ticket|movie theater|film ticket|concert film|sheet metal|sheet music|word of mouth|excel at|letter of recommendation|letter of intent|offer letter|cover letter|recommendation letter|reference letter|resignation letter|scan to pay|cat scan|ct scan|mri scan|brain scan|bone scan|ultrasound scan|text message|text me|text her|text him|text you',
  status: {
    signed:
      'signed|countersigned|fully signed|executed|fully executed|with signature|with signatures|with my signature|notarized|notarised|initialed',
    unsigned: 'unsigned|not signed|not yet signed|without signature|to be signed|awaiting signature|to sign',
    draft:
      'draft|drafts|first draft|rough draft|work in progress|wip|unfinished|not final|preliminary|working copy',
    final: 'final|finalized|finalised|final version|finished|completed|complete|definitive|ready to send',
    approved: 'approved|accepted|agreed|confirmed|cleared|greenlit|signed off',
    rejected: 'rejected|declined|refused|denied|turned down',
    paid: 'paid|settled|paid off|paid in full|cleared',
    unpaid: 'unpaid|not paid|not yet paid|outstanding|open|due|overdue|past due|late|still owed',
    expired: 'expired|out of date|outdated|lapsed|no longer valid|invalid',
    valid: 'valid|current|still valid|in force|active|up to date',
    cancelled: 'cancelled|canceled|void|voided|terminated|revoked|withdrawn',
    filled: 'filled in|filled out|filled|completed form|with my details',
    blank: 'blank|empty|not filled in|not filled out|template',
    stamped: 'stamped|certified|sealed|apostilled|legalized|official copy',
    sent: 'sent|submitted|filed|mailed|delivered',
    redacted: 'redacted|blacked out|censored|anonymized|anonymised',
    edited: 'edited|revised|marked up|annotated|commented|with comments|with tracked changes|redlined',
    translated: 'translated|in translation',
    original: 'original|originals|unedited|raw|untouched',
  },
  version:
    'version|versions|version {N}|ver|ver {N}|v{N}|rev|rev {N}|revision|revision {N}|edition|iteration|copy {N}|take {N}|draft {N}|old version|earlier version|previous version',
  latest:
    'latest|newest|most recent|very latest|very last|most up-to-date|most up to date|recentest|freshest|latest and greatest|most current|newest one|last one|latest one|the last one',
  oldest:
    'oldest|earliest|very first|first ever|first one ever|least recent|the very first|original one|oldest one|earliest one|most ancient',
  ordinals:
    'first|1st;second|2nd;third|3rd;fourth|4th;fifth|5th;sixth|6th;seventh|7th;eighth|8th;ninth|9th;tenth|10th;eleventh|11th;twelfth|12th',
  numerals: 'one;two;three;four;five;six;seven;eight;nine;ten;eleven;twelve',
  value: {
    ask: "what is|what's|what are|what was|what were|which is|tell me|can you tell me|could you tell me|do you know|do you remember|remind me|remind me of|give me|i need to know|i forgot|i forget|i don't remember|i can't remember|look up|check|read me|read out|read me out|text me|let me know|find out",
    askAmount:
      "how much|how much is|how much was|how much are|how much were|how much did|how much do|how much does|how much have|how many dollars|what's the damage|what did it cost|what did we pay|what did i pay|what do i owe|what do we owe|what do i pay|what does it cost|what does it come to|how expensive",
    askDate:
      "when|when is|when was|when are|when were|when does|when do|when did|when will|when's|what date|what day|which day|which date|by when|until when|since when|how long is|how long until|how old|what time|what year|what month",
    amount:
      'amount|amount due|total|total due|grand total|subtotal|sum|balance|balance due|opening balance|closing balance|price|cost|costs|fee|fees|charge|charges|rent|monthly rent|salary|gross salary|net salary|gross pay|net pay|take home pay|wage|wages|income|bonus|deposit|security deposit|down payment|premium|deductible|refund|tax|taxes|vat|sales tax|interest|interest rate|rate|hourly rate|limit|credit limit|minimum payment|payment|monthly payment|installment|discount|budget|revenue|profit|turnover|mileage|consumption|usage',
    date: 'date|due date|payment date|invoice date|issue date|date of issue|expiry|expiry date|expiration|expiration date|end date|start date|move in date|move out date|closing date|deadline|date of birth|birth date|birthdate|birthday|dob|renewal date|renewal|delivery date|departure|departure time|arrival|arrival time|check in|check out|appointment|pay day|payday|statement date|effective date|termination date|hire date|graduation date',
    number:
      'number|no|account number|bank account number|bank account|routing number|aba number|sort code|iban|swift|swift code|bic|card number|tax id|tax number|tax id number|ein|fein|tin|itin|ssn|social security number|social|vat number|vat id|id number|identity number|national id|passport number|passport no|license number|licence number|drivers license number|driver license number|license plate|plate number|vin|policy number|member id|member number|group number|insurance number|customer number|customer id|client number|order number|order id|invoice number|booking number|booking reference|confirmation number|confirmation code|reservation number|reference number|reference|case number|claim number|ticket number|tracking number|serial number|model number|phone number|phone|cell number|mobile number|fax number|flight number|seat number|gate number|unit number|apartment number|frequent flyer number|loyalty number|student id|employee id|employee number|registration number',
    other:
      'address|home address|mailing address|billing address|shipping address|street address|email address|email|name|full name|legal name|maiden name|company name|middle name|contact|contact person|website|nationality|blood type|size|shoe size|wifi name|wifi password|password|pin|pin code|code|door code|gate code|landlord|doctor|dosage|prescription|allergy|allergies|terms|notice period|warranty',
  },
  honorific: {
    before:
      'mr|mrs|ms|miss|mx|dr|doctor|prof|professor|sir|madam|lady|lord|uncle|aunt|auntie|aunty|grandma|grandpa|granny|cousin|coach|captain|father|sister|brother|judge|officer|senator|pastor|reverend|rev|saint',
    after: 'esq|phd|md|jr|sr|dds|cpa',
  },
  kindLinks: {
    join: 'and|or|plus|nor|n',
    fill: 'the|my|our|your|his|her|their|all|any|some|a|an|also|other|new|old',
    with: 'with|along with|together with|including|containing|attached to',
  },
  time: {
    days: ';;tues;weds;thur|thurs;;',
    units: {
      minute: 'minute|minutes|min|mins',
      hour: 'hour|hours|hr|hrs',
      day: 'day|days',
      week: 'week|weeks|wk|wks',
      month: 'month|months|mth|mths|mo|mos',
      quarter: 'quarter|quarters|qtr|qtrs',
      year: 'year|years|yr|yrs',
    },
    ago: '{N} {U} ago|{N} {U} back|{N} {U} earlier|{N} {U} before|a couple of {U} ago|a few {U} ago|several {U} ago',
    within:
      'last {N} {U}|past {N} {U}|previous {N} {U}|within {N} {U}|in the last {N} {U}|in the past {N} {U}|over the last {N} {U}|over the past {N} {U}|these last {N} {U}',
    early:
      'early|early in|the beginning of|beginning of|the start of|start of|at the start of|the first half of|first half of|top of',
    mid: 'mid|middle of|the middle of|halfway through|in the middle of|midway through',
    late: 'late|late in|the end of|end of|at the end of|towards the end of|toward the end of|the second half of|second half of|the tail end of',
    recent:
      'recent|recently|lately|these days|the other day|just now|a while ago|not long ago|of late|a moment ago|a few days ago|earlier this week',
    spring: 'spring|springtime',
    summer: 'summer|summertime',
    autumn: 'autumn|fall|autumntime',
    winter: 'winter|wintertime',
    morning: 'morning|am|this morning',
    afternoon: 'afternoon|this afternoon|arvo',
    evening: 'evening|this evening',
    night: 'night|tonight|at night',
    before: 'before|prior to|until|till|til|up to|earlier than|older than|no later than|by',
    after: 'after|since|from|starting|later than|newer than|as of|following',
    around:
      'around|about|roughly|approximately|approx|circa|ca|sometime in|some time in|somewhere around|in or around|give or take|more or less|close to|near|nearly|ish|or so|or thereabouts|maybe|probably|i think|possibly|perhaps',
    aroundWeak: 'about|near|maybe|probably|i think|possibly|perhaps|close to',
    of: 'of|in',
    on: 'on|in|the|of|at|from|sometime',
    weak: 'may|march|sun|sat|mar|wed|fall|spring|second|august|recent',
  },
  closed: {
    second: 'second|seconds|sec|secs',
    minute: 'minute|minutes|min|mins',
    hour: 'hour|hours|hr|hrs',
    page: 'page|pages|pg|pgs|pp|sheet of paper|slides|slide',
    over: 'over|more than|longer than|larger than|bigger than|greater than|higher than|above|at least|heavier than|exceeding|exceeds|upwards of|north of|minimum|min|no less than|not less than|no shorter than|no smaller than',
    under:
      'under|less than|shorter than|smaller than|fewer than|lower than|below|at most|lighter than|up to|max|maximum|no more than|not more than|no longer than|no bigger than|no larger than|south of|within',
    overAfter: 'or more|or longer|or larger|or bigger|or over|plus|and up|and over|and more|minimum|at least',
    underAfter: 'or less|or shorter|or smaller|or under|or fewer|max|maximum|tops|at most',
    about:
      'about|around|roughly|approximately|approx|circa|some|nearly|almost|close to|more or less|somewhere around|give or take',
    self: 'me|us|i|we|myself|ourselves|my family|the family|the two of us|the whole family|everyone|everybody',
    at: 'at|in|on|near|by|inside|outside|under|beside|next to|in front of|behind|around',
    biggest:
      'biggest|largest|heaviest|most massive|hugest|highest|greatest|most expensive|priciest|most space|taking up the most space|hogging the most space',
    smallest: 'smallest|tiniest|lightest|littlest|lowest|cheapest|least expensive|teeniest',
    longest: 'longest|lengthiest|most pages|thickest',
    shortest: 'shortest|briefest|quickest|fewest pages|thinnest',
    picture:
      'what [it|he|she|they] looks like|what [it|he|she|they] look like|what [it|he|she|they] looked like|what i look like|what i looked like|wearing|smiling|hugging|posing|blowing out candles|holding hands|in the background|sunset|sunrise|sunsets|sunrises|selfie',
  },
  except: {
    before:
      "not|without|except|except for|excluding|excl|but not|other than|apart from|aside from|leaving out|minus|no|isn't|aren't|anything but|everything but|all but|besides|skip|ignore|leave out|rather than|instead of",
    after: 'excluded|not included|aside|left out|not needed',
    join: 'and|or|nor|,|and not|or any',
  },
};
