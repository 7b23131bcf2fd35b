import { stemOf } from './stem.ts';

/** Words of everyday life that stand for each other between a question and its answer, in all their forms. */

const GROUPS = `
fly flies flight flights flew flown plane airplane
pay pays paid payment
buy buys bought purchase purchased
send sends sent
meet meets met meeting
leave leaves left depart departs departure
arrive arrives arrival land lands landing arrived
speak speaks spoke spoken speech
birthday born birth
phone telephone mobile
call calls called ring
number code pin
password passcode passphrase
wifi wlan wi-fi internet
cost costs price prices expense expenses expensive euros fee fees spend charge
salary wage pay earn earns offer
money budget euros cash funds
rent rental tenant rented
flat apartment house home rental
landlord owner
car auto vehicle
bike bicycle cycle
trip travel journey travelling holiday vacation weekend
holiday holidays vacation trip closed
hotel hostel accommodation stay staying
train railway trains station
movie film films cinema
food eat eats ate eating meal dish cook restaurant
restaurant place eat dinner pizzeria
vegetarian vegan meat
allergic allergy allergies intolerant eat
doctor physician dr
dentist teeth tooth
mum mom mother mama
dad father papa
grandma granny grandmother
grandpa grandfather
wife husband partner
kid kids child children
job position work role
boss manager
colleague coworker
begin begins start starts started began beginning
end ends finish finished over
stop stops end
open opens opened hours
close closed closes shut
sign signs signed signature
repair repairs repaired fix fixes fixed mend
broken defect damaged
problem problems issue issues bug bugs trouble
serious severe bad worst critical
size big large wide high cm inch
big large size room
wide width broad
high height tall
long length duration takes minutes hours
old age born
live lives address street moved
address street road lives
move moves moved moving
lend lends lent borrow borrows borrowed loan has
borrow borrowed lent lend
give gives gave given bring
bring brings brought return returned back
keep kept keeps
key keys
gift present presents
wine bottle riesling
recipe ingredients flour dough cook
need needs take require
advertising advertisement ads ad radio commercials marketing
newspaper newspapers press
launch launches launched release start
film video movie clip
party celebration celebrate
choose chose chosen take took pick picked decide
get gets got offer offers offered receive
hire hires hired take job offer
reject rejected turned
candidate candidates applicant applicants interview interviews
contract agreement
customer customers client clients
computer laptop pc machine
language languages speak speaks
study studied university degree education
deposit bond
notice quit terminate end
pet pets dog dogs cat cats animal animals
noise noisy loud quiet
heating heater radiator warm
water watered watering
coffee espresso
cleaning clean cleans cleaned wash descaling
warranty guarantee
delivery deliver delivers delivered shipping
discount cheaper percent reduction
cancel cancels cancelled cancellation
lunch noon
expire expires expired expiry valid
valid expires until
luggage suitcase packing pack bag
pack packing take
medicine pills pill tablets
race run running marathon
sleep sleeps slept asleep
lecture professor talk
exam test
email e-mail mail
mistake error wrong
like likes love loves liked favourite favorite best
hate dislike terrible
film series
store shop shops
favourite favorite best
recommend recommends recommended tip suggestion
cheap cheaper inexpensive
sick ill
drawer desk
cellar basement
garage parking
bathroom shower toilet
locker gym
light lamp bulb
camera photos
picture photo photos pictures
train trains training
wants want like wish
free available
reach reachable
speaker talk speech
fliege fliegt fliegen flug flüge
treffe treffen trifft
`;

const RELATED = new Map<string, Set<string>>();
for (const group of GROUPS.trim()
  .split('\n')
  .map((line) => line.split(' '))) {
  for (const word of group.map(stemOf)) RELATED.set(word, new Set([...(RELATED.get(word) ?? []), ...group]));
}

/** Those that a text could use in a word's place. */
export const relatedTo = (word: string): readonly string[] => [...(RELATED.get(stemOf(word)) ?? [])];
