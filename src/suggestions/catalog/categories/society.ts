/** Society. `category-lines.ts` describes the format. */
export const society = `
news: News
  Top Headlines, Newspapers, Daily News
  breaking news, new york times, morning briefing
  nytimes.com, tagesschau.de, spiegel.de, lemonde.fr, elpais.com
  world news, local news, politics, journalism, sports news, front page, news ticker, editorial, press review

world-news: World News
  International News, Foreign Affairs News
  bbc world, reuters, associated press
  aljazeera.com, reuters.com, apnews.com, dw.com, france24.com
  news, international relations, politics, journalism, foreign correspondent, war reporting, global headlines

local-news: Local News
  Regional News, City News, Community News
  town council, neighborhood news, local paper, nextdoor
  patch.com, nextdoor.com, abendblatt.de, ouest-france.fr, lavozdegalicia.es
  news, events and tickets, traffic, politics, regional newspaper, city hall, police report, district

fact-checking: Fact Checking
  Fact Checkers, Misinformation, Fake News
  snopes, politifact, disinformation, deepfake detection
  snopes.com, politifact.com, correctiv.org, mimikama.org, maldita.es
  journalism, critical thinking, news, elections, hoax, conspiracy theory, rumor, debunked, source check

politics: Politics
  Political Parties, Government Policy, Parliament
  politico, white house, bundestag, prime minister
  politico.com, bundestag.de, abgeordnetenwatch.de, publicsenat.fr, congreso.es
  elections, government services, news, european union, democracy, opposition, coalition, lobbying, legislation

elections: Elections
  Voting, Polls and Results, Election Campaigns
  ballot, bundestagswahl, presidential election, wahl o mat
  wahlrecht.de, wahl-o-mat.de, ballotpedia.org, fivethirtyeight.com, electomania.es
  politics, fact checking, european union, statistics, candidate, polling station, referendum, election results, swing state

government-services: Government Services
  Public Services, Citizen Services
  service public, id card renewal, birth certificate, residence registration
  usa.gov, gov.uk, service-public.fr, bund.de, administracion.gob.es
  public administration, taxes, visas and passports, immigration, town hall, application form, social benefits, official document

public-administration: Public Administration
  Civil Service, Municipal Administration, Public Sector
  civil servant, public procurement, local authority, public policy
  verwaltung-innovativ.de, apolitical.co, collectivites-locales.gouv.fr, fonction-publique.gouv.fr, govtech.com
  government services, politics, law, urban planning, municipality, budget plan, bureaucracy, ministry

law: Law
  Legislation, Legal Texts, Jurisprudence
  statute, civil code, constitution, criminal law
  law.cornell.edu, gesetze-im-internet.de, legifrance.gouv.fr, boe.es, dejure.org
  legal advice, court decisions, corporate law, human rights, paragraph, lawyer, legal system, justice

legal-advice: Legal Advice
  Lawyers, Legal Help, Attorneys
  find a lawyer, legal aid, law firm, solicitor
  nolo.com, avvo.com, anwalt.de, legalplace.fr, citizensadvice.org.uk
  law, consumer rights, family law, labor law, contracts, legal question, lawsuit, notary, power of attorney

court-decisions: Court Decisions
  Case Law, Judgments, Supreme Court
  supreme court ruling, verdict, appeal court, constitutional court
  supremecourt.gov, courtlistener.com, bundesverfassungsgericht.de, curia.europa.eu, oyez.org
  law, legal advice, human rights, crime, judge, precedent, plaintiff, legal opinion

consumer-rights: Consumer Rights
  Consumer Protection, Product Tests, Refunds and Returns
  stiftung warentest, consumer reports, product recall, right of withdrawal
  consumerreports.org, test.de, verbraucherzentrale.de, quechoisir.org, ocu.org
  legal advice, online shopping, coupons and deals, contracts, refund, complaint letter, guarantee, scam warning

human-rights: Human Rights
  Civil Liberties, Humanitarian Law, Amnesty
  amnesty international, human rights watch, freedom of speech, unicef
  amnesty.org, hrw.org, ohchr.org, institut-fuer-menschenrechte.de, fidh.org
  social justice, law, feminism, immigration, political prisoner, torture, children's rights, death penalty

immigration: Immigration
  Migrants and Refugees, Asylum, Citizenship
  green card, asylum seeker, naturalization, residence permit
  uscis.gov, bamf.de, unhcr.org, immigration.interieur.gouv.fr, parainmigrantes.info
  visas and passports, working abroad, human rights, government services, immigrant, family reunification, blue card, deportation

social-justice: Social Justice
  Activism, Equality, Anti-Racism
  black lives matter, protest march, systemic racism, petition
  splcenter.org, change.org, amadeu-antonio-stiftung.de, sosracismo.eu, oxfam.org
  human rights, feminism, lgbtq, volunteering, activist, discrimination, privilege, poverty, demonstration

feminism: Feminism
  Women's Rights, Gender Equality, Gender Studies
  metoo, suffragette, gender pay gap, patriarchy
  unwomen.org, missy-magazine.de, feministing.com, osezlefeminisme.fr, pikaramagazine.com
  social justice, lgbtq, human rights, women's health, feminist, sexism, women's day, reproductive rights

lgbtq: LGBTQ
  LGBT, Queer Life, Pride
  transgender, coming out, christopher street day, nonbinary
  ilga.org, thetrevorproject.org, queer.de, tetu.com, felgtbi.org
  sexual health, relationships, social justice, human rights, gay, lesbian, bisexual, rainbow flag, gender identity

urban-planning: Urban Planning
  City Planning, Urbanism, Walkable Cities
  zoning, fifteen minute city, strong towns, jane jacobs
  strongtowns.org, planetizen.com, urbanisme.fr, citylab.com, difu.de
  architecture, public transport, geography, traffic, pedestrian zone, public space, bike lanes, gentrification

european-union: European Union
  European Institutions, European Parliament
  european commission, eurostat, brexit
  europa.eu, euractiv.com, consilium.europa.eu, touteleurope.eu, politico.eu
  politics, elections, international relations, data protection law, member state, eurozone, single market

international-relations: International Relations
  Diplomacy, Foreign Policy, Geopolitics
  united nations, nato summit, sanctions, chatham house
  un.org, foreignaffairs.com, cfr.org, swp-berlin.org, monde-diplomatique.fr
  politics, world news, european union, military, treaty, ambassador, superpower, peace talks, foreign minister

military: Military
  Armed Forces, Army, Defense Policy
  bundeswehr, nato, tank battalion, fighter jet
  bundeswehr.de, nato.int, janes.com, defense.gov, opex360.com
  world wars, international relations, history, aviation, soldier, navy, weapon system, military service

crime: Crime
  Law Enforcement, Criminal Justice, Crime Prevention
  police, europol, fbi, burglary, organized crime
  interpol.int, bka.de, fbi.gov, polizei-beratung.de, crimestoppers-uk.org
  true crime, court decisions, law, home security, police officer, fraud, prison, investigation, suspect

true-crime: True Crime
  Cold Cases, Serial Killers, Unsolved Cases
  unsolved murder, jack the ripper, crime junkie
  murderpedia.org, websleuths.com, crimeonline.com, doenetwork.org
  crime, podcasts, documentaries, crime novels, missing person, detective, crime scene, forensic evidence

emergency-preparedness: Emergency Preparedness
  Disaster Preparedness, Prepping, Civil Protection
  prepper, emergency kit, blackout, evacuation plan
  ready.gov, bbk.bund.de, theprepared.com, georisques.gouv.fr, proteccioncivil.es
  first aid, survival skills, canning and preserving, weather, emergency food, water storage, warning app, power outage

philosophy: Philosophy
  Philosophers, Stoicism, Metaphysics
  nietzsche, immanuel kant, existentialism, stoic
  plato.stanford.edu, iep.utm.edu, dailystoic.com, philomag.de, philomag.com
  ethics, religion, critical thinking, history, plato, aristotle, epistemology, meaning of life

ethics: Ethics
  Moral Philosophy, Morality, Applied Ethics
  trolley problem, utilitarianism, bioethics, effective altruism
  ethics.org.au, effectivealtruism.org, ethikrat.org, practicalethics.ox.ac.uk, ccne-ethique.fr
  philosophy, ai safety, religion, critical thinking, moral dilemma, virtue, deontology, euthanasia

religion: Religion
  World Religions, Faith, Theology
  hinduism, atheism, sikhism, theologian
  patheos.com, religionnews.com, remid.de, religion.orf.at, la-croix.com
  christianity, islam, judaism, buddhism, worship, belief, prayer, deity, holy book

christianity: Christianity
  Bible, Churches, Jesus Christ
  bible verse, catholic, jesus, gospel
  biblegateway.com, bibleserver.com, vatican.va, ekd.de, catholic.com
  religion, easter, christmas, spirituality, sermon, psalm, church service, saint, pope

islam: Islam
  Muslims, Quran, Mosques
  ramadan, prayer times, koran, hadith
  quran.com, islamqa.info, islamicfinder.org, islam.de, oumma.com
  religion, middle eastern food, history, spirituality, halal, hajj, prophet muhammad, eid

judaism: Judaism
  Jewish Life, Torah, Jewish Holidays
  hanukkah, synagogue, shabbat, talmud
  chabad.org, myjewishlearning.com, juedische-allgemeine.de, sefaria.org, akadem.org
  religion, history, world wars, spirituality, rabbi, kosher, passover, yom kippur

buddhism: Buddhism
  Zen Buddhism, Dharma, Buddhist Teachings
  dalai lama, buddha, zen monk, tibetan buddhism
  lionsroar.com, tricycle.org, buddhismus.de, accesstoinsight.org, plumvillage.org
  meditation, mindfulness, religion, spirituality, karma, nirvana, noble eightfold path, monastery

spirituality: Spirituality
  Spiritual Growth, Esotericism, New Age
  chakra, eckhart tolle, crystal healing, shamanism
  eckharttolle.com, sein.de, gaia.com, inexplore.com, spiritualityandhealth.com
  meditation, astrology, religion, mindfulness, spiritual awakening, energy healing, soul, ritual, moon phases

astrology: Astrology
  Horoscopes, Zodiac Signs, Tarot
  birth chart, zodiac, tarot reading, mercury retrograde
  astro.com, cafeastrology.com, astroseek.com, horoscope.fr, costarastrology.com
  spirituality, psychology, astronomy, aquarius, capricorn, scorpio, ascendant, numerology

history: History
  Historians, Historical Events, Modern History
  french revolution, cold war, berlin wall, industrial revolution
  history.com, historytoday.com, dhm.de, herodote.net, muyhistoria.es
  ancient history, medieval history, world wars, archaeology, timeline, century, empire, historical source

ancient-history: Ancient History
  Roman Empire, Ancient Greece, Ancient Egypt
  julius caesar, pharaoh, mesopotamia, gladiator
  worldhistory.org, perseus.tufts.edu, livius.org, mediterranees.net
  archaeology, history, medieval history, philosophy, greek mythology, pyramid, hieroglyph, antiquity, roman emperor

medieval-history: Medieval History
  Middle Ages, Knights and Castles, Vikings
  medieval castle, crusades, black death, knights templar
  medievalists.net, mittelalter.hypotheses.org, burgenarchiv.de, moyenagepassion.com, themedievalmagazine.com
  history, ancient history, art history, martial arts, feudalism, jousting, manuscript, medieval market, chivalry

world-wars: World Wars
  Second World War, First World War, Holocaust
  ww2, auschwitz, anne frank, wwii
  ushmm.org, iwm.org.uk, annefrank.org, cheminsdememoire.gouv.fr, volksbund.de
  history, military, judaism, documentaries, trench warfare, normandy landing, nazi germany, hiroshima, resistance

sustainability: Sustainability
  Sustainable Living, Green Living, Eco-Friendly
  carbon neutral, eco friendly products, green lifestyle, circular economy
  treehugger.com, utopia.de, greenpeace-magazin.de, consoglobe.com
  zero waste, climate change, renewable energy, recycling, sustainable fashion, ecological, sustainable development goals, footprint

zero-waste: Zero Waste
  Plastic-Free Living, Waste Reduction, Refill Shops
  plastic free, too good to go, unpackaged shop, reusable bottle
  zerowastehome.com, toogoodtogo.com, smarticular.net, zerowastefrance.org, trashisfortossers.com
  sustainability, recycling, composting, upcycling, minimalism, food waste, refill station, beeswax wrap

recycling: Recycling
  Waste Separation, Waste Disposal, Scrap Metal
  recycling center, bottle deposit, waste collection, bulky waste
  earth911.com, muelltrennung-wirkt.de, citeo.com, ecoembes.com, recyclenow.com
  zero waste, upcycling, sustainability, composting, garbage, plastic bottles, glass container

minimalism: Minimalism
  Simple Living, Living With Less, Frugality
  minimalist lifestyle, hygge, downsizing
  theminimalists.com, becomingminimalist.com, einfachbewusst.de, mrminimalist.com
  decluttering, zero waste, tiny houses, sustainable fashion, capsule wardrobe, simplicity, fewer things, mindful consumption

journalism: Journalism
  Reporters, Investigative Journalism, Press Freedom
  investigative reporter, reporters without borders, pulitzer prize, newsroom
  cjr.org, niemanlab.org, rsf.org, uebermedien.de, journalismus.com
  news, fact checking, creative writing, magazines, journalist, editor in chief, data journalism, interview techniques

data-protection-law: Data Protection Law
  GDPR, Privacy Law, Data Protection Officers
  gdpr compliance, dsgvo, cookie consent, ccpa
  gdpr.eu, cnil.fr, aepd.es, datenschutz.org, iapp.org
  online privacy, law, data security, european union, personal data, data processing agreement, data breach notification, right to erasure
`;
