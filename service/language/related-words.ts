import { ORDINALS } from './date-words.ts';
import { stemOf } from './stem.ts';

/**
 * Words of everyday life that stand for each other between a question and its answer. Their regular forms follow by
 * themselves. A word can be in several groups: it then stands for different things.
 */
const GROUPS = `
travel: trip travel travelling journey ride | trip travel holiday vacation getaway weekend | fly flew flown flight plane airplane airport airline
  leave left depart departure | arrive arrival land | train railway rail station | ticket fare | bus tram coach | taxi cab
  hotel hostel accommodation stay room night | luggage suitcase baggage | pack packing bag | passport papers | abroad foreign
  car auto vehicle | park parked parking garage | drive drove driven driving | bike bicycle cycle | tyre tire wheel inch | street road address
  kilometre kilometer mile mileage | distance far minutes foot walk | cash money card | booking reservation reserved booked

money: pay paid payment | cost price fee charge rate euro dollar expensive | cheap cheaper inexpensive expensive price | spend spent expense
  salary wage pay earn income offer | money budget fund cash finance euro dollar | budget money | rent rental tenant landlord | rent rental lease month
  deposit bond | discount reduction percent rebate cheaper | bill invoice receipt | refund reimburse reimbursement | tax vat
  subscription plan month price | subscribe subscription | tip gratuity | afford expensive | owe debt lend | free included | free gratis
  pension retirement retire retired | cheque check

buying: buy bought purchase get | order ordered | sell sold sale | shop store market supermarket | customer client buyer | supplier vendor provider
  deliver delivery shipping | cancel cancellation refund | guarantee warranty | offer quote proposal | sample trial test | brand make

meeting: meet met meeting appointment | call phone telephone ring rang | meeting call session conference | minutes protocol notes
  speak spoke spoken talk speech | speech talk toast | say said mention remark | ask asked request want | want wish like ask | answer reply respond | faq question common
  promise promised | agree agreed decide decision settle | choose chose chosen pick select decide | suggest suggestion propose proposal idea
  idea suggestion thought | plan planning schedule | postpone postponed delay delayed later moved | reschedule postpone move | late delayed
  sign signed signature | contract agreement deal | decide decided sign signed | open undecided unclear later | topic subject matter issue

work: job position role post | work working job | employer company firm developer work | boss manager chief supervisor lead | colleague coworker teammate team | employee staff
  hire hired recruit job offer | reject rejected refuse decline | candidate applicant interview | candidate developer | cv resume
  fire dismiss | join start begin | onboard onboarding train introduce | train trainer training teach show | department team | office desk workplace
  sit seat desk chair | computer laptop notebook pc machine | screen monitor display | print printer | ink cartridge toner | vacation holiday leave
  support hotline service helpdesk | task to-do job | responsible charge care responsibility | volunteer offer | remote home
  experience worked years | skill able knowledge | degree study studied university graduate | study studied school university education
  reference referee | overtime late | shift duty | project work | deadline due until by | target goal aim | customer shop

product: launch release live publish start rollout | product app program software | app software program | website web site page homepage internet
  bug problem issue error fault defect trouble | serious critical severe grave nasty urgent | fix fixed repair mend solve solved | broken defect damaged damage break broke breaks repair
  checkout payment pay | advertise advertising advertisement ad marketing commercial promotion campaign | radio station broadcast | spot advertisement
  newspaper press journalist media | film movie video clip | mobile phone smartphone | version edition | logo brand | feature function
  update change changed edit | test check try | server computer machine | database data | password passcode passphrase login | code pin number combination
  wifi wlan wi-fi internet network wireless | email e-mail mail | message text sms

time: begin began begun start commence | end finish finished over | stop quit | wait waited | long length duration take minutes hours last
  birthday born birth | age old born | noon midday lunch | evening night tonight | morning breakfast | weekend saturday sunday | expire expiry valid
  open opening hours | close closed shut | early earliest | often frequently times every | remind reminder | anniversary birthday | yearly annual year

home: flat apartment home house | fit room space enough | house home building | landlord owner | neighbour neighbor floor | move moved relocate | key keys
  heating heater radiator warm | warm temperature degree hot | cold freezing heating | repair technician plumber electrician | plumber pipe tap
  kitchen cook | bathroom shower toilet | bedroom sleep | cellar basement | drawer desk cupboard | floor level storey | wall paint painted | colour color paint
  paint painted painting | lamp light bulb | rubbish trash garbage waste bin | clean cleaner cleaning wash tidy | dishwasher dishes | washing laundry
  noise noisy loud quiet | quiet silent silence noise | notice terminate termination resign | tool drill hammer | lend lent borrow borrowed loan
  bring brought return returned back | lose lost missing | keep kept store | hide hid hidden | plant flower orchid | water watering | garden yard balcony
  pet dog cat animal | feed fed food tin | vet veterinarian | door entrance entry gate | alarm security | wide width broad size | high height tall | size big large measure
  attic loft | sofa couch settee | toilet loo lavatory | tap faucet | hoover vacuum | stove cooker oven hob | torch flashlight | rug carpet | duvet quilt blanket
  bird budgie parrot canary | dog puppy | cat kitten | fence hedge boundary | post mail letter | parcel package

people: mum mom mother mama | dad father papa | grandma granny grandmother nan | grandpa granddad grandfather | wife husband partner spouse
  kid child children son daughter | parent mother father | brother sister sibling | friend mate buddy | lady woman | guy man | contact person | reach reachable contact call available
  doctor dr physician gp | dentist teeth tooth dental | lawyer attorney solicitor | accountant tax | teacher professor lecturer | lecture talk course class professor
  allergy allergic intolerant intolerance | medicine pill tablet medication drug | sick ill disease | hospital clinic | headache migraine pain | pain hurt sore ache
  chemist pharmacy pharmacist | glasses spectacles specs optician | eye sight optician cataract | ear hearing deaf | jab vaccination vaccine injection | operation surgery surgeon
  hair hairdresser haircut barber | heart cardiologist | skin rash dermatologist | grave cemetery funeral buried | vicar priest minister | church chapel
  gift present | party celebration celebrate | wedding marry married | guest visitor | invite invitation | name called

food: eat ate eaten food meal dish diet | restaurant eat food place dinner lunch | dinner supper evening eat food restaurant | lunch noon food eat | breakfast morning
  vegetarian vegan veggie meat | meat beef pork chicken steak sausage burger | vegetable veggie salad | nut almond peanut hazelnut walnut cashew | milk dairy cheese
  wine bottle | drink drank drunk beverage | coffee espresso cappuccino caffeine | tea | beer | cake dessert sweet | recipe ingredient | pancake dough batter flour
  dough batter rest | catering caterer | soup | sugar sweet | hungry eat | cook cooked bake | bake cake

leisure: like love enjoy favourite favorite prefer | hate dislike bad terrible awful | recommend recommended recommendation tip suggest | see watch saw seen
  read book novel | music concert band song | cello violin piano instrument | play playing | choir sing sang singer | swim swam pool | sport run gym exercise | run ran running jog | race run marathon competition
  register registration enrol | gym fitness locker | locker cupboard gym | photo picture pic snap camera | camera photo | sea ocean beach | castle palace | bridge river | boat ship
  sleep slept asleep nap bed | nap sleep | tired sleep | dream dreamt | holiday vacation closed | cinema movie film | hobby | resolution resolve intention
  shirt clothes coat size | shoe boots size | jacket coat | umbrella rain | weather rain snow

mind: need require must | allowed allow may permit permitted forbidden can | forbidden prohibited ban allowed | rule regulation policy | limit maximum most
  reason because | mistake error wrong | wrong problem matter | correct right wrong | important serious | difficult hard | easy simple | forget forgot forgotten
  remember recall | know knew known | learn learnt learned | language speak spoke fluent | explain mean | blink blinking flash flashing | red light | thin weak watery | machine device

deutsch: fliegen flug fliegt flüge flog | treffen treffe trifft
`;

/** "The 19th" is "January 19" and "the nineteenth". */
const DAYS = ORDINALS.map((word, before) => `${word} ${before + 1}`);

const RELATED = new Map<string, Set<string>>();
for (const group of [...GROUPS.replace(/^\w+:/gm, '|').split(/[|\n]/), ...DAYS]) {
  const words = group.trim().split(/\s+/).filter(Boolean);
  for (const stem of words.map(stemOf)) RELATED.set(stem, new Set([...(RELATED.get(stem) ?? []), ...words]));
}

/** Those that a text could use in a word's place. */
export const relatedTo = (word: string): readonly string[] => [...(RELATED.get(stemOf(word)) ?? [])];
