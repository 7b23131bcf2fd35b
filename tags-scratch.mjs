import model from 'wink-eng-lite-web-model';
import createReader from 'wink-nlp';
const reader = createReader(model, ['pos']);
const { value, pos, lemma } = reader.its;
for (const t of process.argv.slice(2)) { const k=reader.readDoc(t).tokens(); const p=k.out(pos), l=k.out(lemma); console.log(k.out(value).map((w,i)=>`${w}/${p[i]}/${l[i]}`).join(' ')); }
