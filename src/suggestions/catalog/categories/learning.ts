/** Learning. `category-lines.ts` describes the format. */
export const learning = `
online-courses: Online Courses
  Distance Learning, MOOCs, Video Courses
  coursera, udemy, edx, khan academy, skillshare
  coursera.org, khanacademy.org, openhpi.de, fun-mooc.fr, domestika.org
  professional certificates, educational technology, universities, learn to code, webinar, self paced, enroll, course certificate

study-tips: Study Tips
  Study Skills, Studying, Learning Methods
  feynman technique, active recall, exam preparation, study routine
  thestudentroom.co.uk, studyflix.de, digischool.fr, collegeinfogeek.com
  memory techniques, flashcards, exams and tests, note taking, time management, revision, procrastination, study group, concentration

universities: Universities
  Colleges, Higher Education, Degree Programs
  bachelor's degree, master's degree, university ranking, harvard, campus life
  topuniversities.com, studieren.de, parcoursup.fr, hochschulkompass.de, ucas.com
  study abroad, scholarships, schools, research papers, faculty, admission, semester, graduate school

schools: Schools
  School Life, Primary Education, High Schools
  elementary school, classroom, homework help, school enrollment
  greatschools.org, education.gouv.fr, educacionyfp.gob.es, lehrerfreund.de, sofatutor.com
  teaching materials, universities, kindergarten, exams and tests, pupil, report card, school year, boarding school

teaching-materials: Teaching Materials
  Teacher Resources, Worksheets, Classroom Materials
  teachers pay teachers, twinkl, classroom posters
  teacherspayteachers.com, twinkl.com, eduki.com, lehrer-online.de, lutinbazar.fr
  lesson plans, schools, educational technology, homeschooling, printable, answer key, school subject, differentiation

lesson-plans: Lesson Plans
  Lesson Planning, Teaching Units
  lesson plan template, learning objectives, unit plan, teaching sequence
  edutopia.org, commonlit.org, 4teachers.de, edumoov.com, readwritethink.org
  teaching materials, schools, homeschooling, educational technology, teacher, warm up activity, curriculum, grade level

educational-technology: Educational Technology
  EdTech, Digital Classroom, Learning Platforms
  moodle, google classroom, kahoot, learning management system, padlet
  moodle.org, kahoot.com, classroom.google.com, bildungsserver.de, educaciontrespuntocero.com
  online courses, schools, teaching materials, flashcards, interactive whiteboard, gamification, blended learning, student tablet

exams-tests: Exams and Tests
  Exam Preparation, Standardized Tests, Entrance Exams
  abitur, toefl, sat prep, ielts, baccalaureate
  collegeboard.org, abiturma.de, ets.org, annabac.com, yoquieroaprobar.es
  study tips, flashcards, schools, universities, past papers, mock exam, exam anxiety, grading, multiple choice

flashcards: Flashcards
  Spaced Repetition, Index Cards, Vocabulary Cards
  anki, quizlet, brainscape, leitner system
  ankiweb.net, quizlet.com, brainscape.com, cram.com, repetico.de
  memory techniques, study tips, language learning, exams and tests, flashcard deck, review interval, vocabulary

language-learning: Language Learning
  Foreign Languages, Learn a Language, Polyglots
  duolingo, babbel, busuu, rosetta stone, tandem partner
  duolingo.com, babbel.com, busuu.com, italki.com, memrise.com
  english learning, spanish learning, grammar, flashcards, translation, vocabulary trainer, pronunciation, conversation practice, fluent

english-learning: English Learning
  Learn English, English as a Second Language
  english vocabulary, phrasal verbs, business english, esl
  learnenglish.britishcouncil.org, ego4u.de, englishpage.com, anglaisfacile.com
  language learning, grammar, dictionaries, exams and tests, english idioms, listening exercise, cambridge certificate, accent

german-learning: German Learning
  Learn German, German as a Foreign Language
  goethe institut, german vocabulary, deutsch lernen, german cases
  goethe.de, learngerman.dw.com, deutsch-perfekt.com, germanpod101.com, easygerman.org
  language learning, grammar, dictionaries, germany travel, integration course, dative, german articles, telc

french-learning: French Learning
  Learn French, French as a Foreign Language
  alliance francaise, french vocabulary, delf, french verbs
  tv5monde.com, lawlessfrench.com, lepointdufle.net, alliancefr.org, kwiziq.com
  language learning, grammar, dictionaries, france travel, conjugation, subjonctif, french pronunciation, passe compose

spanish-learning: Spanish Learning
  Learn Spanish, Spanish as a Foreign Language
  instituto cervantes, spanish vocabulary, dele exam, spanish verbs
  cervantes.es, spanishdict.com, profedeele.es, studyspanish.com, espanol.lingolia.com
  language learning, grammar, dictionaries, spain travel, ser and estar, subjunctive, latin american spanish, conversation class

sign-language: Sign Language
  Deaf Culture, Fingerspelling
  asl, deaf community, signing dictionary, baby signs
  handspeak.com, spreadthesign.com, lifeprint.com, gehoerlosen-bund.de, elix-lsf.fr
  disability, language learning, linguistics, web accessibility, interpreter, hard of hearing, hand shapes, lip reading

grammar: Grammar
  Grammar Rules, Spelling and Punctuation
  grammarly, languagetool, comma rules, orthography, verb tenses
  grammarly.com, languagetool.org, duden.de, bescherelle.com, fundeu.es
  dictionaries, linguistics, academic writing, language learning, apostrophe, sentence structure, preposition, proofreading

academic-writing: Academic Writing
  Thesis Writing, Essays and Dissertations, Scientific Writing
  dissertation, overleaf, bachelor thesis, latex template, literature review
  overleaf.com, scribbr.com, owl.purdue.edu, bachelorprint.de, normasapa.com
  citations and references, research papers, grammar, universities, thesis statement, plagiarism check, essay outline, abstract

citations-references: Citations and References
  Reference Managers, Bibliographies, Citation Styles
  zotero, mendeley, endnote, bibtex, apa style
  zotero.org, mendeley.com, citavi.com, apastyle.apa.org, citethisforme.com
  academic writing, research papers, libraries, universities, footnote, mla format, source list

research-papers: Research Papers
  Scientific Articles, Academic Journals, Academic Publishing
  arxiv, google scholar, preprint, jstor, sci hub
  arxiv.org, scholar.google.com, jstor.org, hal.science, dialnet.unirioja.es
  academic writing, citations and references, science, universities, peer review, open access, doi, literature search

libraries: Libraries
  Public Libraries, Library Catalogs, Librarians
  worldcat, onleihe, interlibrary loan, library card
  worldcat.org, dnb.de, onleihe.net, bnf.fr, bne.es
  books, digital archives, e-books, research papers, lending period, reading room, opac, special collections

lectures-talks: Lectures and Talks
  Recorded Lectures, Keynotes, TED Talks
  tedx, university lecture, gresham college, opencourseware
  ted.com, ocw.mit.edu, gresham.ac.uk, college-de-france.fr, timms.uni-tuebingen.de
  online courses, public speaking, universities, podcasts, lecture series, panel discussion, guest speaker

memory-techniques: Memory Techniques
  Mnemonics, Memory Palace, Memory Training
  mnemonic, method of loci, memory champion, memory sport
  artofmemory.com, memoryos.com, memoryxl.de
  flashcards, study tips, neuroscience, dementia, brain training, memorize, remembering names, number system

critical-thinking: Critical Thinking
  Logical Fallacies, Clear Thinking, Cognitive Biases
  fallacy, confirmation bias, straw man, skeptic
  yourlogicalfallacyis.com, criticalthinking.org, lesswrong.com, gwup.org, skepdic.com
  fact checking, philosophy, decision making, psychology, argument, rationality, logic, socratic method

study-abroad: Study Abroad
  Exchange Semester, Exchange Students, Studying Overseas
  erasmus, daad, exchange program, semester abroad, fulbright
  daad.de, studyinternational.com, campusfrance.org, erasmusu.com, studyabroad.com
  universities, scholarships, visas and passports, language learning, working abroad, host family, foreign student, dorm room
`;
