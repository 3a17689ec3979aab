/** Work and career. `category-lines.ts` describes the format. */
export const workAndCareer = `
job-search: Job Search
  Jobs, Job Boards, Job Vacancies
  indeed jobs, glassdoor, stepstone, infojobs, monster jobs, welcome to the jungle, arbeitsagentur
  indeed.com, stepstone.de, infojobs.net, francetravail.fr, arbeitsagentur.de
  resumes and cvs, cover letters, job interviews, recruiting, remote work, job alerts, open positions, application tracking
resumes-cvs: Resumes and CVs
  Resumes, Resume Templates, Curriculum Vitae
  resume builder, europass, resume examples, novoresume
  europass.europa.eu, novoresume.com, resume.io, lebenslauf.de, cvdesignr.com
  cover letters, job search, job interviews, portfolio websites, career development, work experience, skills section, application photo
cover-letters: Cover Letters
  Cover Letter Examples, Application Letters, Letters of Motivation
  cover letter template, cover letter generator, write a cover letter
  bewerbung.com, zety.com, modele-lettre-gratuit.com
  resumes and cvs, job search, copywriting, internships, job interviews, opening sentence, hiring manager, letter format
job-interviews: Job Interviews
  Interview Preparation, Interview Questions, Interview Tips
  star method, mock interview, whiteboard interview, tell me about yourself
  interviewing.io, pramp.com, igotanoffer.com, themuse.com
  job search, salary comparison, resumes and cvs, algorithms, public speaking, strengths and weaknesses, assessment center, dress code
salary-comparison: Salary Comparison
  Salaries, Salary Calculators, Wage Comparison
  payscale, levels fyi, average salary, net salary
  payscale.com, levels.fyi, gehalt.de, brutto-netto-rechner.info, salary.com
  negotiation, job search, payroll, career development, taxes, pay gap, gross and net, raise
career-change: Career Change
  Changing Careers, Career Switch, Retraining
  retraining program, second career, change of profession
  careershifters.org, mon-cep.org, switchcollective.com, berufenet.arbeitsagentur.de
  career development, learn to code, job search, professional certificates, apprenticeships, new profession, quitting a job, transferable skills
career-development: Career Development
  Career Planning, Career Advice, Professional Growth
  career path, career coach, mentoring program, promotion at work
  askamanager.org, mindtools.com, 80000hours.org, karrierebibel.de
  leadership, career change, job search, professional certificates, goal setting, mentor, skills gap, further training
internships: Internships
  Trainee Programs, Student Internships, Work Placements
  summer internship, internship report, internship application, erasmusintern
  internships.com, meinpraktikum.de, letudiant.fr, erasmusintern.org
  apprenticeships, universities, job search, cover letters, study abroad, first work experience, trainee, working student
apprenticeships: Apprenticeships
  Vocational Training, Dual Training, Trades Training
  apprenticeship vacancies, azubiyo, trade school, journeyman
  ausbildung.de, alternance.emploi.gouv.fr, azubiyo.de, apprenticeship.gov, todofp.es
  internships, schools, job search, career change, professional certificates, apprentice, skilled trades, training company
professional-certificates: Professional Certificates
  Certifications, Professional Development, Certification Exams
  pmp certification, aws certification, google certificates, comptia, cisco certification, certificate course
  comptia.org, pmi.org, credly.com, grow.google
  online courses, career development, exams and tests, apprenticeships, project management, accreditation, badge, recertification
public-speaking: Public Speaking
  Speeches, Giving Talks, Rhetoric
  toastmasters, stage fright, wedding speech, speech writing
  toastmasters.org, ted.com, virtualspeech.com
  slides and presentations, lectures and talks, negotiation, leadership, singing, body language, audience, opening line
labor-law: Labor Law
  Employment Law, Employee Rights, Labour Law
  employment contract, wrongful termination, severance pay, unfair dismissal
  dol.gov, acas.org.uk, code.travail.gouv.fr, hensche.de
  trade unions, contracts, legal advice, human resources, law, notice period, working hours, minimum wage
trade-unions: Trade Unions
  Labor Unions, Workers’ Unions, Works Councils
  collective bargaining, union contract, afl cio, labor strike
  verdi.de, igmetall.de, cgt.fr, aflcio.org, ccoo.es
  labor law, politics, social justice, human resources, wage agreement, industrial action, membership dues
self-employment: Self-Employment
  Self-Employed, Sole Proprietors, Working for Yourself
  sole proprietorship, self employed tax, urssaf, self employed insurance
  autoentrepreneur.urssaf.fr, infoautonomos.com, selbststaendig.de, ipse.co.uk
  freelancing, taxes, small business, health insurance, invoicing, entrepreneurship, business registration, own boss
working-abroad: Working Abroad
  Jobs Abroad, Expats, Work Visas
  work and travel, working holiday visa, expat forum, eures
  eures.europa.eu, internations.org, expatica.com, make-it-in-germany.com, pvtistes.net
  visas and passports, digital nomads, immigration, study abroad, language learning, volunteering, moving countries, residence permit
portfolio-websites: Portfolio Websites
  Portfolios, Design Portfolio, Personal Websites
  behance portfolio, portfolio template, adobe portfolio, cargo site
  behance.net, cargo.site, read.cv, portfolio.adobe.com, about.me
  web design, resumes and cvs, freelancing, photography, website builders and cms, case studies, selected work, about page
`;
