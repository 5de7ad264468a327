/**
 * For tests: what lies on the clipboard after a copy in programs of each kind, in the form in which they write it. Long
 * style lists are shortened to what differs between them.
 */

export interface ClipboardSample {
  /** What was copied, and where. */
  from: string;
  /**
   * The markup the source program writes. It may be a whole document with a head, or a bare
   * fragment. Markers around the copied part can't simply be cut along: in the spreadsheet sample
   * the start marker stands inside the table, so the cut would lose the table element, and the
   * class xl65 that gives its cells a ground and weight 700 is defined up in the head. The plain
   * editor sample leaves this field out, and its result then has to come from the text.
   * Backslashes are doubled in these template literals where one is meant, while a single \n, as
   * in the chat sample, is a real line break.
   */
  html?: string;
  /**
   * The plain words beside the markup, with the line ends of their source: \r\n in the Windows
   * samples, \n in others, and tabs between cells. They hold less than the markup: the
   * encyclopaedia sample has 106 here where the expected cell shows ten with a raised six, so a
   * result built from this field would fail there. Where it stands alone, one\r\n\r\ntwo\r\n gives
   * three paragraphs: one, an empty one, and two. The last line end closes the line before it and
   * adds no fourth. Several samples have markup and no text, so a reader of this field must cope
   * with undefined.
   */
  text?: string;
  /**
   * Rich text, needed where the markup names a picture without holding it. In the sample that has
   * it, the image tag leads to a file in a temporary folder, yet the expected image carries its
   * data in its own address, so the data must come from here. Two picture groups stand in it: the
   * one under shppict is marked as PNG, and the one under nonshppict is a metafile. The expected
   * address is of type image/png, so the second must not be taken. Width 64 and height 48 are
   * those of the image tag, not the picw and pich numbers written here.
   */
  rtf?: string;
  /** What stands in an empty document afterwards. */
  shown: string;
}

/**
 * Opens the html element and closes the head, but leaves html open: whoever puts it in front of a
 * sample has to add the body and both closing tags. Its list definition calls level 1 a bullet,
 * while rows with signs such as 3. and 4. are put under the same list l0 and are expected as a
 * numbered list from 3. So the sign in the row has to decide, not this definition. Nor do the
 * margin, size and font of MsoNormal appear in the expected paragraphs. The doubled backslash
 * before F0B7 leaves one in the string; a single one would vanish.
 */
const OFFICE_HEAD = `<html xmlns:v="urn:schemas-microsoft-com:vml"
xmlns:o="urn:schemas-microsoft-com:office:office"
xmlns:w="urn:schemas-microsoft-com:office:word"
xmlns="http://www.w3.org/TR/REC-html40">

<head>
<meta http-equiv=Content-Type content="text/html; charset=utf-8">
<meta name=ProgId content=Word.Document>
<link rel=File-List href="file:///C:/Users/anna/AppData/Local/Temp/msohtmlclip1/01/clip_filelist.xml">
<!--[if gte mso 9]><xml>
 <w:WordDocument><w:View>Normal</w:View><w:Zoom>0</w:Zoom><w:TrackMoves/></w:WordDocument>
</xml><![endif]-->
<style>
<!--
 /* Font Definitions */
 @font-face
	{font-family:"Cambria Math";
	panose-1:2 4 5 3 5 4 6 3 2 4;}
 /* Style Definitions */
 p.MsoNormal, li.MsoNormal, div.MsoNormal
	{mso-style-unhide:no;
	margin:0in;
	font-size:11.0pt;
	font-family:"Calibri",sans-serif;}
@page WordSection1
	{size:8.5in 11.0in;}
 /* List Definitions */
 @list l0:level1
	{mso-level-number-format:bullet;
	mso-level-text:\\F0B7;}
-->
</style>
</head>`;

/**
 * Builds one list row, which is a paragraph and no list item: depth and sign are all that tell a
 * reader of a list. Level 2 gives a margin of 2 * 0.5 = 1in and level2 in mso-list, and 'red' is
 * expected inside the item 'Chairs'. An HTML parser takes the supportLists conditions for
 * comments, so the sign and its hard spaces remain as text and must be removed from a real list
 * item. The list is l0 with lfo1 whatever the sign, so neither tells two lists apart. Sign and
 * words go in unescaped, and place completes the class name: First, Middle or Last.
 */
const bullet = (sign: string, words: string, level = 1, place = 'Middle') =>
  `<p class=MsoListParagraphCxSp${place} style='margin-left:${level * 0.5}in;mso-add-space:auto;
text-indent:-.25in;mso-list:l0 level${level} lfo1'><![if !supportLists]><span
style='font-family:Symbol;mso-fareast-font-family:Symbol'><span
style='mso-list:Ignore'>${sign}<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;
</span></span></span><![endif]>${words}<o:p></o:p></p>
`;

/**
 * The part between the fragment markers, without head or body, so it can also be used alone. Line
 * breaks fall inside sentences and style attributes as the program wraps them: 'Plan for' and
 * 'spring' are expected with one space between. The marks differ in what becomes of them: red ink
 * and the yellow ground stay, the 14pt size of 'not' goes, and so does the link's own colour. The
 * paragraph with nothing but a hard space stands for an empty line and is expected as a paragraph
 * with a break. The three rows go through levels 1, 2 and 1, so the list must open an inner one
 * and return.
 */
export const PROCESSOR_TEXT = `<h1><span style='mso-fareast-font-family:"Times New Roman"'>Plan for
spring<o:p></o:p></span></h1>

<p class=MsoNormal>We <b style='mso-bidi-font-weight:normal'>open</b> on <span
style='color:red'>Monday</span>, <span style='font-size:14.0pt;line-height:107%'>not</span> <span style='background:yellow;
mso-highlight:yellow'>later</span>.<o:p></o:p></p>

<p class=MsoNormal><o:p>&nbsp;</o:p></p>

${bullet('·', 'Chairs', 1, 'First')}
${bullet('o', 'red', 2)}
${bullet('·', 'Tables', 1, 'Last')}
<p class=MsoNormal align=center style='text-align:center'>Signed <a
href="https://example.org/a?b=1&amp;c=2"><span style='color:#0563C1'>here</span></a><o:p></o:p></p>
`;

/**
 * Picture data as hex digits, the form in which rich text carries it inside a pict group. The
 * expected image address holds the same data in base64, written out by hand in the sample below,
 * so the two must be changed together. The lengths can be checked: 16 digits are 8 bytes, and 8
 * bytes make 12 base64 characters with one sign of padding. The digits follow a line break after
 * the blipuid group, so a reader has to skip both that group, whose own digits are no part of the
 * picture, and the white space.
 */
const PIXEL = '89504e470d0a1a0a';

/**
 * Each entry pairs what is pasted with the markup expected from it, down to the spacing within
 * style attributes. Some rules show only across entries. A table, code block, details element or
 * block formula at the end is followed by an empty paragraph; a list, a quote or a table with text
 * after it is not. Numbering depends on what surrounds it: in the contract, 1.1 stays as words in
 * a paragraph, while (c) after a plain paragraph starts a new list at 3, and ii. starts one at 2.
 * Pictures of 1 by 1 pixel are expected to be gone.
 */
export const SAMPLES: readonly ClipboardSample[] = [
  {
    from: 'a word processor: a heading, marks, an empty line, a list in two levels and a link',
    html: `${OFFICE_HEAD}

<body lang=EN-US link="#0563C1" vlink="#954F72" style='tab-interval:.5in;word-wrap:break-word'>
<!--StartFragment-->

${PROCESSOR_TEXT}
<!--EndFragment-->
</body>

</html>`,
    text: 'Plan for spring\r\nWe open on Monday, not later.\r\n',
    shown:
      '<h1>Plan for spring</h1>' +
      '<p>We <b>open</b> on <span style="color: red;">Monday</span>, not <span style="background-color: yellow;">later</span>.</p>' +
      '<p><br></p>' +
      '<ul><li>Chairs<ul><li>red</li></ul></li><li>Tables</li></ul>' +
      '<p style="text-align: center;">Signed <a href="https://example.org/a?b=1&amp;c=2">here</a></p>',
  },
  {
    from: 'a word processor: a numbered list that goes on from 3, and a picture that stands only in the rich text',
    html: `${OFFICE_HEAD}<body lang=EN-US><!--StartFragment-->${bullet('3.', 'Third', 1, 'First')}${bullet('4.', 'Fourth', 1, 'Last')}
<p class=MsoNormal><!--[if gte vml 1]><v:shape id="Picture_x0020_1" type="#_x0000_t75"><v:imagedata src="file:///C:/Users/anna/AppData/Local/Temp/msohtmlclip1/01/clip_image001.png"/></v:shape><![endif]--><![if !vml]><img width=64 height=48
src="file:///C:/Users/anna/AppData/Local/Temp/msohtmlclip1/01/clip_image002.png" v:shapes="Picture_x0020_1"><![endif]><o:p></o:p></p><!--EndFragment--></body></html>`,
    rtf: `{\\rtf1\\ansi{\\*\\shppict{\\pict{\\*\\picprop\\shplid1025{\\sp{\\sn shapeType}{\\sv 75}}}\\picscalex100\\picw1693\\pich1270\\pngblip\\bliptag-117{\\*\\blipuid f9000000000000000000000000000001}
${PIXEL}}}{\\nonshppict{\\pict\\picw1693\\wmetafile8 0100090000}}}`,
    shown:
      '<ol start="3"><li>Third</li><li>Fourth</li></ol>' +
      `<p><img width="64" height="48" src="data:image/png;base64,iVBORw0KGgo="></p>`,
  },
  {
    from: 'a word processor: a contract, whose text names its clauses by their numbers',
    html: `${OFFICE_HEAD}<body lang=EN-US><!--StartFragment--><h1 style='mso-list:l0 level1 lfo1'><![if !supportLists]><span style='mso-list:Ignore'>1<span>&nbsp;&nbsp; </span></span><![endif]>Parties<o:p></o:p></h1>
${bullet('1.1', 'Ada', 2)}${bullet('(a)', 'from May', 3)}${bullet('(b)', 'to June', 3)}<p class=MsoNormal>unless ended<o:p></o:p></p>
${bullet('(c)', 'by notice', 3)}<h1 style='mso-list:l0 level1 lfo1'><![if !supportLists]><span style='mso-list:Ignore'>2<span>&nbsp;&nbsp; </span></span><![endif]>Term<o:p></o:p></h1>
${bullet('ii.', 'see 1.1', 1)}${bullet('7', 'seven', 1)}${bullet('§', 'a sign', 1)}<!--EndFragment--></body></html>`,
    shown:
      '<h1>1 Parties</h1><p>1.1 Ada</p><ol data-lx-list-format="lower-alpha"><li>from May</li><li>to June</li></ol>' +
      '<p>unless ended</p><ol start="3" data-lx-list-format="lower-alpha"><li>by notice</li></ol><h1>2 Term</h1>' +
      '<ol start="2" data-lx-list-format="lower-roman"><li>see 1.1</li></ol><ol start="7"><li>seven</li></ol><ul><li>a sign</li></ul>',
  },
  {
    from: 'a project site: tasks, some of them done, and lists in letters',
    html: `<ul><li><input type="checkbox" checked disabled> Ship</li><li><label><input type="checkbox" disabled> Call</label></li></ul><ul><li role="checkbox" aria-checked="true"><img src="data:image/png;base64,AA==" alt="checked"><p>Book</p></li></ul><ul><li><input type="checkbox"> one</li><li>two</li></ul><ol type="a"><li>x</li></ol><ol><li style="list-style-type: upper-roman;">y</li></ol>`,
    shown:
      '<ul data-lx-list="check"><li data-lx-checked="">Ship</li><li>Call</li></ul>' +
      '<ul data-lx-list="check"><li data-lx-checked="">Book</li></ul><ul><li>one</li><li>two</li></ul>' +
      '<ol data-lx-list-format="lower-alpha"><li>x</li></ol><ol data-lx-list-format="upper-roman"><li>y</li></ol>',
  },
  {
    from: 'a word processor in the browser: each row of a list is a list',
    html: `<div class="OutlineElement Ltr SCXW1"><p class="Paragraph SCXW1" xml:lang="EN-US" lang="EN-US" paraid="1" style="font-weight:normal;font-style:normal;vertical-align:baseline;font-kerning:none;background-color:transparent;color:windowtext;text-align:left"><span data-contrast="auto" class="TextRun SCXW1" style="color:windowtext;font-size:11pt;font-family:Calibri,Calibri_MSFontService,sans-serif;font-weight:bold"><span class="NormalTextRun SCXW1">To do</span></span><span class="EOP SCXW1" data-ccp-props="{}">&nbsp;</span></p></div>
<div class="ListContainerWrapper SCXW1"><ol class="NumberListStyle1 SCXW1" role="list" start="1"><li data-leveltext="%1." data-listid="1" data-aria-posinset="1" data-aria-level="1" role="listitem" class="OutlineElement Ltr SCXW1"><p class="Paragraph SCXW1"><span class="TextRun SCXW1">Call</span></p></li></ol></div>
<div class="ListContainerWrapper SCXW1"><ol class="NumberListStyle1 SCXW1" role="list" start="2"><li data-leveltext="%1." data-listid="1" data-aria-posinset="2" data-aria-level="1" role="listitem" class="OutlineElement Ltr SCXW1"><p class="Paragraph SCXW1"><span class="TextRun SCXW1">Write</span></p></li></ol></div>`,
    shown: '<p><span style="font-weight: bold;">To do</span> </p><ol><li>Call</li><li>Write</li></ol>',
  },
  {
    from: 'an online document: everything in bold that is not bold, and a list in a list',
    html: `<meta charset='utf-8'><meta charset="utf-8"><b style="font-weight:normal;" id="docs-internal-guid-5f0c"><h2 dir="ltr" style="line-height:1.38;margin-top:18pt;margin-bottom:6pt;"><span style="font-size:16pt;font-family:Arial,sans-serif;color:#000000;background-color:transparent;font-weight:400;font-style:normal;text-decoration:none;vertical-align:baseline;white-space:pre-wrap;">Tasks</span></h2><p dir="ltr" style="line-height:1.38;margin-top:0pt;"><span style="font-size:11pt;font-family:Arial,sans-serif;color:#000000;background-color:transparent;font-weight:700;white-space:pre-wrap;">Now</span><span style="font-size:11pt;color:#000000;font-weight:400;white-space:pre-wrap;"> and x</span><span style="font-size:0.6em;color:#000000;font-weight:400;vertical-align:super;white-space:pre-wrap;">2</span></p><ul style="margin-top:0;margin-bottom:0;padding-inline-start:48px;"><li dir="ltr" style="list-style-type:disc;font-size:11pt;color:#000000;" aria-level="1"><p dir="ltr" style="line-height:1.38;" role="presentation"><span style="font-size:11pt;color:#000000;font-weight:400;">one</span></p></li><ul style="margin-top:0;"><li dir="ltr" style="list-style-type:circle;" aria-level="2"><p dir="ltr" role="presentation"><span style="color:#000000;font-style:italic;">two</span></p></li></ul></ul></b><br class="Apple-interchange-newline">`,
    shown:
      '<h2 dir="ltr">Tasks</h2><p dir="ltr"><span style="font-weight: 700;">Now</span> and x<sup>2</sup></p>' +
      '<ul><li dir="ltr">one<ul><li dir="ltr"><span style="font-style: italic;">two</span></li></ul></li></ul>',
  },
  {
    from: 'a spreadsheet: the look of the cells stands in a style sheet',
    html: `<html xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:x="urn:schemas-microsoft-com:office:excel" xmlns="http://www.w3.org/TR/REC-html40">
<head><meta name=ProgId content=Excel.Sheet>
<style>
<!--table
	{mso-displayed-decimal-separator:"\\.";}
tr
	{mso-height-source:auto;}
td
	{padding-top:1px;
	color:black;
	font-size:11.0pt;
	font-weight:400;
	vertical-align:bottom;
	white-space:nowrap;}
.xl65
	{font-weight:700;
	background:#FFF2CC;
	mso-pattern:black none;}
-->
</style>
</head>
<body link="#0563C1" vlink="#954F72">
<table border=0 cellpadding=0 cellspacing=0 width=128 style='border-collapse:
 collapse;width:96pt'>
<!--StartFragment-->
 <col width=64 span=2 style='width:48pt'>
 <tr height=20 style='height:15.0pt'>
  <td height=20 class=xl65 width=64 style='height:15.0pt;width:48pt'>Item</td>
  <td class=xl65 width=64 style='width:48pt'>Price</td>
 </tr>
 <tr height=20 style='height:15.0pt'>
  <td height=20 style='height:15.0pt'>Chair</td>
  <td align=right>40</td>
 </tr>
<!--EndFragment-->
</table>
</body>
</html>`,
    text: 'Item\tPrice\r\nChair\t40\r\n',
    shown:
      '<table><tbody><tr><td style="background-color: rgb(255, 242, 204); font-weight: 700;">Item</td>' +
      '<td style="background-color: rgb(255, 242, 204); font-weight: 700;">Price</td></tr>' +
      '<tr><td>Chair</td><td style="text-align: right;">40</td></tr></tbody></table><p><br></p>',
  },
  {
    from: 'a spreadsheet of an office suite: looks as old attributes',
    html: `<!DOCTYPE html><html><head><meta http-equiv="content-type" content="text/html; charset=utf-8"/><style type="text/css">body,div,table,thead,tbody,tfoot,tr,th,td,p { font-family:"Liberation Sans"; font-size:x-small }</style></head><body><table cellspacing="0" border="0"><colgroup width="85"></colgroup><tr><td height="17" align="left" bgcolor="#FFFF00"><b><font color="#C9211E">Sum</font></b></td><td align="right" sdval="3" sdnum="1033;">3</td></tr></table></body></html>`,
    text: 'Sum\t3\n',
    shown:
      '<table><tbody><tr><td style="background-color: rgb(255, 255, 0);"><b><span style="color: rgb(201, 33, 30);">Sum</span></b></td>' +
      '<td style="text-align: right;">3</td></tr></tbody></table><p><br></p>',
  },
  {
    from: 'a web article: the browser writes the look of the page on every block',
    html: `<meta charset='utf-8'><h2 id="History" class="mw-heading" style="color: rgb(32, 33, 34); font-family: &quot;Linux Libertine&quot;, Georgia, serif; font-weight: normal; text-align: start; text-indent: 0px; -webkit-text-stroke-width: 0px; background-color: rgb(255, 255, 255);">History</h2><p style="color: rgb(32, 33, 34); font-family: sans-serif; font-size: 16px; font-weight: 400; text-align: start; -webkit-text-stroke-width: 0px; background-color: rgb(255, 255, 255);">It was <i>built</i> in<span>&nbsp;</span><a href="https://en.example.org/wiki/1900" title="1900" style="text-decoration: none; color: rgb(51, 102, 204); background: none;">1900</a>.<sup id="cite_ref-1" class="reference" style="line-height: 1; font-size: 12.8px;"><a href="https://en.example.org/wiki/X#cite_note-1">[1]</a></sup></p><script>alert(1)</script>`,
    shown:
      '<h2>History</h2><p>It was <i>built</i> in <a href="https://en.example.org/wiki/1900" title="1900">1900</a>.' +
      '<sup><a href="https://en.example.org/wiki/X#cite_note-1">[1]</a></sup></p>',
  },
  {
    from: 'a dark web page: its light ink is not taken along, a chosen colour is',
    html: `<meta charset='utf-8'><p style="color: rgb(230, 237, 243); font-weight: 400; -webkit-text-stroke-width: 0px; background-color: rgb(13, 17, 23);">dark <span style="color: rgb(255, 123, 114);">red</span></p><p style="color: rgb(230, 237, 243); -webkit-text-stroke-width: 0px; background-color: rgb(13, 17, 23);">two</p>`,
    shown: '<p>dark <span style="color: rgb(255, 123, 114);">red</span></p><p>two</p>',
  },
  {
    from: 'a shop: what stands apart only by its layout, a headline in a gradient, an advertisement and a hidden report',
    html: `<h2>Build <span style="background: linear-gradient(red, blue) text; color: transparent;">more</span></h2><div style="display: flex;"><span>Basic</span><b>$10</b></div><div><span style="display: block;">Street 5</span><span style="display: block;">12345 Town</span></div><div><a href="https://x.test/1" style="display: inline-block;">Bread</a><a href="https://x.test/2" style="display: inline-block;">Prices</a><span style="display: inline-block;">, all</span></div><div><button>Ada</button><i>9:41</i></div><div><button>Share</button> <span><button>Copy link</button></span></div><p><i style="display: inline-block;">L</i><i style="display: inline-block;">a</i></p><iframe src="https://ads.test/1"></iframe><img src="https://t.test/1" style="width: 1px; height: 1px;">`,
    text: 'Build more\nBasic\n$10\nStreet 5\n12345 Town\nBreadPrices, all\nAda9:41\nShare Copy link\nLa',
    shown:
      '<h2>Build more</h2><p>Basic <b>$10</b></p><p>Street 5<br>12345 Town</p>' +
      '<p><a href="https://x.test/1">Bread</a> <a href="https://x.test/2">Prices</a>, all</p><p>Ada <i>9:41</i></p><p><i>L</i><i>a</i></p>',
  },
  {
    from: 'a page with bands and boxes: light words keep a dark ground that stays, and lose their ink with one that goes',
    html: `<div style="background: rgb(0, 40, 90);"><p style="color: white;">one</p></div><p style="background: rgb(0, 40, 90); color: white;">two</p><h2 style="background: rgb(0, 40, 90); color: white;">three</h2><div style="color: white;"><span style="background: navy;">four</span></div><table><tr><td style="background: navy;"><span style="color: white;">4</span></td></tr></table><p style="color: rgb(209, 210, 211);">five</p><p><span style="color: orange;">six</span></p>`,
    text: 'one\ntwo\nthree\nfour\n4\nfive\nsix',
    shown:
      '<p>one</p><p style="color: white; background-color: rgb(0, 40, 90);">two</p>' +
      '<h2 style="color: white; background-color: rgb(0, 40, 90);">three</h2><p>four</p>' +
      '<table><tbody><tr><td style="background-color: navy;"><span style="color: white;">4</span></td></tr></tbody></table><p>five</p>' +
      '<p><span style="color: orange;">six</span></p>',
  },
  {
    from: 'a readme: a part that opens by a press, beside loose words',
    html: '<article>Steps<details open><summary>More</summary><p>Ask first</p></details></article>',
    shown: '<p>Steps</p><details open=""><summary>More</summary><p>Ask first</p></details><p><br></p>',
  },
  {
    from: 'a list of articles: a link and bold around whole blocks, and words beside the rows of a list',
    html: '<div><a href="https://x.test/1"><h3>Tides</h3><div>Twice <i>a</i> day</div></a><b><p>one</p><p>two</p></b><ul>Bring<li>boots</li><a href="https://x.test/2"><li>rope</li></a><br></ul><span><p>end</p></span></div>',
    shown:
      '<h3><a href="https://x.test/1">Tides</a></h3><p><a href="https://x.test/1">Twice <i>a</i> day</a></p>' +
      '<p><b>one</b></p><p><b>two</b></p><ul><li>Bring</li><li>boots</li><li><a href="https://x.test/2">rope</a></li></ul><p>end</p>',
  },
  {
    from: 'a mail: a division for each line, and a picture that reports the reading',
    html: `<div dir="ltr"><div>Hi Anna,</div><div><br></div><div>see you <b>soon</b>.</div><div class="gmail_quote"><div dir="ltr" class="gmail_attr">On Monday Ben wrote:<br></div><blockquote class="gmail_quote" style="margin:0px 0px 0px 0.8ex;border-left:1px solid rgb(204,204,204);padding-left:1ex"><div>When?</div></blockquote></div><img src="https://mail.example.com/open.gif?id=7" width="1" height="1"></div>`,
    shown:
      '<p>Hi Anna,</p><p><br></p><p>see you <b>soon</b>.</p><p>On Monday Ben wrote:</p><blockquote>When?</blockquote>',
  },
  {
    from: 'a chat: lines in one text, which it shows as they were typed',
    html: `<meta charset='utf-8'><span style="color: rgb(15, 15, 15); font-weight: 400; -webkit-text-stroke-width: 0px; white-space-collapse: preserve; text-wrap-mode: wrap;">Eggs\nMilk\n\nSee you <b>soon</b></span>`,
    text: 'Eggs\nMilk\n\nSee you soon',
    shown: '<p>Eggs<br>Milk<br><br>See you <b>soon</b></p>',
  },
  {
    from: 'a code editor: several lines',
    html: `<meta charset='utf-8'><div style="color: #d4d4d4;background-color: #1e1e1e;font-family: 'Droid Sans Mono', 'monospace', monospace;font-weight: normal;font-size: 14px;line-height: 19px;white-space: pre;"><div><span style="color: #c586c0;">if</span><span style="color: #d4d4d4;"> (a &lt; 1) {</span></div><div><span style="color: #d4d4d4;">  b();</span></div><br><div><span style="color: #d4d4d4;">}</span></div></div>`,
    text: 'if (a < 1) {\n  b();\n\n}',
    shown: '<pre><code>if (a &lt; 1) {\n  b();\n\n}</code></pre><p><br></p>',
  },
  {
    from: 'an encyclopaedia: raised figures in a table, which may come to calculate',
    html: `<table><tr><td>10<sup>6</sup></td><td>1,204<sup><a href="https://x.test/#1">2</a></sup></td><td>km<sup>2</sup></td></tr></table><p>10<sup>6</sup></p>`,
    text: '106\t1,2042\tkm2\n106',
    shown:
      '<table><tbody><tr><td>10⁶</td><td>1,204<a href="https://x.test/#1">²</a></td><td>km<sup>2</sup></td></tr></tbody></table>' +
      '<p>10<sup>6</sup></p>',
  },
  {
    from: 'a readme: code with an element for each line, a label in upright italics, and phrases that keep together',
    html: `<pre><code><span style="display: block;">a()</span><span style="display: block;">b()</span></code></pre><p><i style="font-style: normal;">May</i></p><p><b style="display: inline-block;">今日は</b><b style="display: inline-block;">晴れ。</b></p><p><b style="display: inline-block; padding: 4px;">天気</b><b style="display: inline-block; padding: 4px;">地図</b></p>`,
    text: 'a()\nb()\nMay\n今日は晴れ。\n天気地図',
    shown:
      '<pre><code>a()\nb()</code></pre><p>May</p><p><b>今日は</b><b>晴れ。</b></p><p><b>天気</b> <b>地図</b></p>',
  },
  {
    from: 'a plain editor: lines that end as on Windows',
    text: 'one\r\n\r\ntwo\r\n',
    shown: '<p>one</p><p><br></p><p>two</p>',
  },
  {
    from: 'a chat answer: a formula on a line of its own',
    html: `<meta charset='utf-8'><p data-start="0">So:</p><span class="katex-display"><span class="katex"><span class="katex-mathml"><math xmlns="http://www.w3.org/1998/Math/MathML" display="block"><semantics><mi>x</mi><annotation encoding="application/x-tex">x</annotation></semantics></math></span><span class="katex-html" aria-hidden="true">x</span></span></span>`,
    shown:
      '<p>So:</p><div data-lx-equation="block" contenteditable="false" data-lx-equation-number="" data-lx-tex="x"><math xmlns="http://www.w3.org/1998/Math/MathML" display="block" class="tml-display" style="display:block math;"><semantics><mi>x</mi><annotation encoding="application/x-tex">x</annotation></semantics></math></div><p><br></p>',
  },
  {
    from: 'a chat answer: a formula drawn with its source, and one in the text',
    html: `<meta charset='utf-8'><p data-start="0" data-end="30">Energy is <span class="katex"><span class="katex-mathml"><math xmlns="http://www.w3.org/1998/Math/MathML"><semantics><mrow><mi>E</mi></mrow><annotation encoding="application/x-tex">E</annotation></semantics></math></span><span class="katex-html" aria-hidden="true"><span class="base">E</span></span></span>.</p><p data-start="31">That costs $5 and $6.</p>`,
    shown:
      '<p>Energy is <span data-lx-equation="inline" contenteditable="false" data-lx-tex="E"><math xmlns="http://www.w3.org/1998/Math/MathML"><semantics><mi>E</mi><annotation encoding="application/x-tex">E</annotation></semantics></math></span>.</p><p>That costs $5 and $6.</p>',
  },
];
