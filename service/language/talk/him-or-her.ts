/** Whose names are never meant by "him", or by "her". Names that both have aren't here. */

const WOMEN = `abigail ada adriana agnes aisha alice alicia alison amanda amber amelia amy ana anastasia angela angelica anita anja anke ann anna anne
  annette annie annika aoife astrid audrey barbara beate beatrice becky bella bernadette bertha beryl beth betsy bettina betty bianca birgit brenda bridget
  brigitte camilla carla carmen carol carole caroline carolyn catherine cathy cecilia celeste charlotte chiara chloe christa christina christine ciara claire
  clara clare claudia cora corinne courtney cristina cynthia daisy daniela danielle daphne debbie deborah deirdre denise diana diane dolores donna dora doreen
  doris dorothy edith eileen elaine eleanor elena elisa elisabeth elise elizabeth ella ellen ellie elsa emilia emily emma erica erika esther ethel eva eve
  fatima femke felicity fiona florence frances franziska freya frieda gabriela geraldine gillian gina giulia glenys gloria grace greta hanna hannah harriet
  hazel heather heidi helen helena helga hilda hilary holly imelda imogen inga ingrid irene iris isabel isabella isabelle ivy jacqueline jana jane janet
  janina janine jasmine jenna jennifer jenny jessica jill joan joanna joanne johanna josefine josephine josie joyce judith judy julia juliana julie juliet
  karen karin karina katarina kate katharina katharine katherine kathleen kathrin kathy katie katja katrin kayla kristen kristin kristina larissa laura lauren
  leah lena lily linda lisa liza lizzie lorna lorraine louisa louise lucia lucille lucy luisa lydia lynn mabel madeleine maeve maggie mairead mandy manuela
  margaret maria mariana marianne marie marijke marilyn marjorie marlene marta martha martina mary matilda maureen mavis megan melanie melissa mia michaela
  michelle mildred millie milly mina minnie miranda miriam moira molly mona monica monika morag muriel myrtle nadia nadine nancy naomi natalia natalie natasha
  nell nelly niamh nicole nina nora noreen norma olga olive olivia oonagh orla paige pamela patricia paula paulina pauline pearl peggy penelope petra phoebe
  phyllis polly priya prudence rachel ramona rebecca regina renee rhiannon rita roberta rochelle roisin rosa rosalind rose rosemary rosie ruby ruth sabine
  sabrina sally samantha samira sandra sara sarah saskia selina serena shannon sharon sheila shelley shirley shona silke silvia simone sinead siobhan sofia
  sofie sonia sonja sophia sophie stefanie stella stephanie sue sunita susan susanne suzanne svenja sybil sylvia tamara tania tanja tara tatjana teresa tessa
  thelma theresa tiffany tilly tina tracy trina ulrike una ursula ute valentina valerie vanessa vera verena veronica victoria viola violet virginia vivian
  vivien wendy wilma winifred yasmin yolanda yvette yvonne zoe`;
const MEN = `aaron abdul abraham adam adrian ahmed aidan alan albert aldo alejandro alexander alfonso alfred ali alistair allan allen alvin amir anders andre
  andreas andrei andrew angus anil anton antonio archie arjun arnold arthur barnaby barney barry ben benedict benjamin benny bernard bernd bert bill billy bob
  boris brad brendan brett brian bruce bruno bryan callum calum calvin carl carlo carlos cecil charles christian christoph christopher ciaran clarence claus
  cliff clifford clive colin conor connor craig curt cyril damian damon daniel danny darren dave david declan deepak dennis derek dermot desmond dieter dirk
  dominic donald donnie doug douglas dougie duncan dylan eamon eddie edgar edward elias emil emilio enrique eric erik ernest ethan eugene ewan fabian felipe
  felix fergus fernando finn florian francesco francisco frank franz fraser fred frederick fritz gareth gary gavin geoff geoffrey george gerald gerard gerd
  gerry gideon gilbert giles giovanni glen goran gordon graham greg gregory guido gunther hamish hank hannes hans harold harry harvey hassan hector heinz hendrik
  henrik henry herbert herman hiroshi horace horst howard hugh hugo iain ian ibrahim igor isaac ivan ivor jack jacob jakob jake james jason javier jeff jeffrey
  jens jeremiah jeremy jerry jim jimmy joachim jochen joe joel john johnny jonah jonas jonathan jorge jose joseph josh joshua juan juergen julian julio julius
  justin karl karsten keith kenneth kenny kevin kieran klaus kurt kyle lars laurence lennart leo leon leonard leonardo lewis liam lionel lorenzo louis luca
  lucas ludwig luis lukas luke malcolm malik manfred manuel marc marcel marco marcus mario mark markus martin marvin matt matteo matthew matthias maurice max
  maxwell mehmet michael miguel mick mike miles milo mohamed mohammed moritz morris moses muhammad murray nathan neil nelson neville niall nicholas nick nicolas
  nigel nikhil nils noah norbert norman oliver omar oscar otto owen pablo paolo patrick paul pedro pete peter phil philip philipp pierre quentin rafael rahul raj
  ralf ralph ramon randy raphael raul raymond reuben ricardo richard rick robert roberto rodney roger rohan roland roman ronald rory ross ruairi ruaridh rufus
  rupert russell ryan samuel sandeep sanjay scott sean sebastian seamus sergio seth shaun siegfried simon stanley stefan steffen stephen steve steven stewart
  stuart sven tariq ted terence theodore thomas thorsten tim timothy tobias tom tomas tommy tony trevor tristan victor viktor vijay vincent volker wally walter
  warren wayne werner wilfred wilhelm william winston wolfgang yusuf zack`;

const written = (names: string) => names.split(/\s+/).map((name) => name.charAt(0).toUpperCase() + name.slice(1));
const [WOMEN_NAMES, MEN_NAMES] = [written(WOMEN), written(MEN)];

/** Those who can't be meant by the words of a task: nobody fetches Anna who says "I'll fetch him". */
export const othersThan = (task: string): readonly string[] => [
  ...(/(?<!\p{L})(?:he|him|his)(?!\p{L})/iu.test(task) ? WOMEN_NAMES : []),
  ...(/(?<!\p{L})(?:she|her|hers)(?!\p{L})/iu.test(task) ? MEN_NAMES : []),
];
