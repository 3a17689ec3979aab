/** Health. `category-lines.ts` describes the format. */
export const health = `
health: Health
  Health Advice, Healthy Living, Wellness
  webmd, mayo clinic, healthline
  healthline.com, nhs.uk, apotheken-umschau.de, doctissimo.fr, cuidateplus.marca.com
  medicine, nutrition, fitness, mental health, symptoms, immune system, preventive care, healthy habits

medicine: Medicine
  Medical Knowledge, Medical Science
  pubmed, new england journal, medscape, msd manual
  medscape.com, msdmanuals.com, aerzteblatt.de, pubmed.ncbi.nlm.nih.gov, vidal.fr
  medications, symptoms, doctors and clinics, public health, biology, diagnosis, pathology, clinical trial

symptoms: Symptoms
  Symptom Checkers, Signs of Illness
  ada health, swollen lymph nodes, sore throat, chest pain
  netdoktor.de, symptoms.webmd.com, symptomate.com, mayoclinic.org
  medicine, health, doctors and clinics, first aid, medications, fever, headache, nausea, rash

doctors-clinics: Doctors and Clinics
  Find a Doctor, Hospitals, Medical Practices
  doctolib, jameda, zocdoc, doctoralia
  doctolib.de, doctolib.fr, jameda.de, zocdoc.com, doctoralia.es
  medicine, pharmacies, health insurance, dental care, medical appointment, specialist referral, hospital stay

pharmacies: Pharmacies
  Online Pharmacies, Drugstores
  shop apotheke, docmorris, walgreens, cvs pharmacy
  shop-apotheke.com, docmorris.de, walgreens.com, pharma-gdd.com, promofarma.com
  medications, doctors and clinics, health insurance, vitamins, prescription refill, over the counter

medications: Medications
  Pharmaceuticals, Prescription Drugs
  ibuprofen, paracetamol, antibiotics, drug interactions, package leaflet
  drugs.com, gelbe-liste.de, base-donnees-publique.medicaments.gouv.fr, cima.aemps.es, rxlist.com
  pharmacies, medicine, symptoms, vaccinations, side effects, dosage, painkiller, generic drugs

first-aid: First Aid
  Emergency Care, First Aid Courses
  cpr, recovery position, defibrillator, st john ambulance
  redcross.org, sja.org.uk, drk.de, croix-rouge.fr, cruzroja.es
  emergency preparedness, medicine, symptoms, doctors and clinics, resuscitation, burns, choking, bandage

mental-health: Mental Health
  Emotional Health, Mental Wellbeing
  burnout, mental illness, psych central, bipolar disorder
  nami.org, mind.org.uk, psychcentral.com, psychenet.de, psycom.net
  therapy, anxiety, depression, mindfulness, psychology, stress, resilience, crisis helpline

anxiety: Anxiety
  Anxiety Disorders, Panic Attacks
  panic disorder, social anxiety, phobia, agoraphobia
  adaa.org, anxietycanada.com, angstselbsthilfe.de
  mental health, depression, therapy, meditation, mindfulness, worry, breathing exercise, exposure therapy

depression: Depression
  Depressive Disorders, Living With Depression
  antidepressant, seasonal affective disorder, postpartum depression, ssri
  deutsche-depressionshilfe.de, dbsalliance.org, depressionforums.org
  mental health, anxiety, therapy, medications, sleep, low mood, hopelessness, suicide prevention

adhd: ADHD
  Attention Deficit Disorder, Living With ADHD
  ritalin, additude, executive dysfunction
  additudemag.com, chadd.org, adhs.info, tdah-france.fr
  autism, mental health, parenting, time management, hyperactivity, impulsivity, neurodiversity

autism: Autism
  Autism Spectrum, Asperger Syndrome
  autistic, asperger, sensory overload
  autism.org.uk, autismspeaks.org, autismus.de, autisme.fr, autismo.org.es
  adhd, disability, parenting, mental health, neurodiversity, masking, special interests, stimming

therapy: Therapy
  Psychotherapy, Counseling
  betterhelp, talkspace, cognitive behavioral therapy, psychotherapist, emdr
  betterhelp.com, talkspace.com, therapie.de, psychologue.net
  mental health, anxiety, depression, psychology, relationships, counselor, couples therapy, trauma

sleep: Sleep
  Better Sleep, Insomnia
  sleep apnea, melatonin, sleep cycle, snoring
  sleepfoundation.org, sleepcycle.com, institut-sommeil-vigilance.org
  health, meditation, mental health, babies, mattress, circadian rhythm, nap, sleep hygiene

meditation: Meditation
  Guided Meditation, Meditating
  headspace, insight timer, vipassana, petit bambou
  headspace.com, calm.com, insighttimer.com, 7mind.de, petitbambou.com
  mindfulness, yoga, buddhism, sleep, spirituality, breathwork, body scan, mantra

mindfulness: Mindfulness
  Mindful Living, Stress Reduction
  mbsr, kabat zinn, mindful breathing, present moment
  mindful.org, mbsr-verband.de, association-mindfulness.org
  meditation, mental health, journaling, yoga, minimalism, gratitude, awareness, stress relief

nutrition: Nutrition
  Healthy Eating, Nutrients
  myfitnesspal, protein, macronutrients, glycemic index
  nutrition.gov, dge.de, mangerbouger.fr, myfitnesspal.com, eatright.org
  diets, vitamins, weight loss, meal planning, health, fiber, carbohydrates, food pyramid

vitamins: Vitamins
  Dietary Supplements, Mineral Supplements
  vitamin b12, magnesium, multivitamin
  ods.od.nih.gov, examine.com, iherb.com, klartext-nahrungsergaenzung.de
  nutrition, medications, pharmacies, health, zinc, iron deficiency, folic acid

weight-loss: Weight Loss
  Losing Weight, Slimming
  noom, weight watchers, ozempic, calorie deficit, body mass index
  weightwatchers.com, noom.com, yazio.com, weightwatchers.de
  diets, nutrition, fitness, meal prep, obesity, metabolism, belly fat

diets: Diets
  Diet Plans, Special Diets
  keto, fasting, low carb, paleo, mediterranean diet
  dietdoctor.com, ruled.me, fastic.com
  weight loss, nutrition, vegan recipes, gluten-free recipes, meal planning, ketosis, fasting window, low fodmap

diabetes: Diabetes
  Blood Sugar, Type 2 Diabetes
  insulin, freestyle libre, dexcom, hba1c
  diabetes.org, diabetes.co.uk, diabetesde.org, federationdesdiabetiques.org, fundaciondiabetes.org
  nutrition, medications, heart health, weight loss, glucose monitor, insulin pump, hypoglycemia, prediabetes

heart-health: Heart Health
  Heart Disease, Cardiology, Blood Pressure
  cholesterol, high blood pressure, heart attack, hypertension, atrial fibrillation
  heart.org, bhf.org.uk, herzstiftung.de, fedecardio.org, fundaciondelcorazon.com
  medicine, diabetes, nutrition, fitness, stroke, ecg, artery, cardiologist

cancer: Cancer
  Oncology, Cancer Care
  chemotherapy, tumor, breast cancer, leukemia, melanoma
  cancer.org, cancer.gov, krebsinformationsdienst.de, ligue-cancer.net, contraelcancer.es
  medicine, women's health, medications, doctors and clinics, radiotherapy, screening, metastasis, biopsy

allergies: Allergies
  Hay Fever, Food Allergies
  pollen count, antihistamine, lactose intolerance, peanut allergy, epipen
  aaaai.org, daab.de, pollens.fr, polenes.com, foodallergy.org
  symptoms, medications, skin care, gluten-free recipes, asthma, histamine, dust mites, allergy test

skin-care: Skin Care
  Skin Health, Dermatology, Skincare Routine
  acne, eczema, cerave, sunscreen, retinol
  paulaschoice.com, aad.org, cerave.com, incibeauty.com, hautschutzengel.de
  makeup, hair care, allergies, soap making, moisturizer, psoriasis, hyaluronic acid, dry skin

dental-care: Dental Care
  Dentists, Teeth, Oral Hygiene
  toothbrush, invisalign, root canal, wisdom teeth, dental implant
  mouthhealthy.org, prodente.de, ufsbd.fr, colgate.com, invisalign.com
  doctors and clinics, health insurance, health, toothpaste, braces, cavity, gum disease, flossing

eye-care: Eye Care
  Eyesight, Glasses and Contact Lenses, Opticians
  contact lenses, lasik, warby parker, mister spex, cataract
  misterspex.de, warbyparker.com, aao.org, fielmann.de, alainafflelou.es
  doctors and clinics, health, health insurance, screen time, eyeglasses, glaucoma, dry eyes

back-pain: Back Pain
  Spine Health, Neck Pain
  sciatica, herniated disc, lumbar, lower back pain
  spine-health.com, agr-ev.de, backcare.org.uk
  physiotherapy, stretching, yoga, home office, posture, ergonomic chair, slipped disc, muscle tension

physiotherapy: Physiotherapy
  Physical Therapy, Rehabilitation
  physiotherapist, physical therapist, foam roller, kinesiology tape
  physio-deutschland.de, csp.org.uk, apta.org, ordremk.fr
  back pain, stretching, doctors and clinics, strength training, range of motion, sports injury, manual therapy, knee pain

womens-health: Women's Health
  Gynecology, Menstrual Health
  menopause, endometriosis, period tracker, pcos, gynecologist
  womenshealth.gov, helloclue.com, frauenaerzte-im-netz.de, endofrance.org, acog.org
  pregnancy, fertility, sexual health, cancer, menstrual cycle, hot flashes, pelvic floor, cramps

pregnancy: Pregnancy
  Expecting a Baby, Childbirth
  midwife, trimester, ultrasound scan, due date calculator
  babycenter.com, whattoexpect.com, 9monate.de, magicmaman.com, elembarazo.net
  babies, fertility, baby names, women's health, parenting, morning sickness, prenatal vitamins, contractions

fertility: Fertility
  Trying to Conceive, IVF
  ovulation, egg freezing, sperm count, surrogacy
  resolve.org, fertilityfriend.com, wunschkinder.net, ivi.es, fiv.fr
  pregnancy, women's health, sexual health, adoption, infertility, embryo transfer, ovulation test

sexual-health: Sexual Health
  Sex Education, Contraception
  condom, birth control, planned parenthood, contraceptive pill
  plannedparenthood.org, profamilia.de, liebesleben.de, questionsexualite.fr, brook.org.uk
  women's health, fertility, relationships, pregnancy, hiv, consent, libido, morning after pill

vaccinations: Vaccinations
  Vaccines, Immunization
  flu shot, mrna vaccine, tetanus, measles
  impfen-info.de, vaccination-info-service.fr, vaccines.gov, vacunas.org, gavi.org
  public health, medications, travel planning, babies, booster dose, immunity, vaccination schedule, hepatitis

alternative-medicine: Alternative Medicine
  Natural Remedies, Complementary Medicine, Naturopathy
  homeopathy, acupuncture, ayurveda, essential oils
  nccih.nih.gov, carstens-stiftung.de, passeportsante.net, heilpraktiker.de
  herbs, medicine, spirituality, yoga, home remedies, osteopathy, herbal medicine, traditional chinese medicine

disability: Disability
  Living With Disability, Accessible Living
  wheelchair, disability benefits, assistive technology, guide dog
  aktion-mensch.de, scope.org.uk, rehadat.de, monparcourshandicap.gouv.fr, once.es
  web accessibility, sign language, elderly care, autism, human rights, mobility aid, accessible housing, chronic illness

elderly-care: Elderly Care
  Senior Care, Nursing Homes, Caregiving
  caregiver, home care, stairlift, assisted living
  pflege.de, aarp.org, pour-les-personnes-agees.gouv.fr, ageuk.org.uk, wohnen-im-alter.de
  dementia, disability, health insurance, pensions and retirement, care level, respite care, emergency call button

dementia: Dementia
  Alzheimer's Disease, Memory Loss
  alzheimer, lewy body, cognitive decline, memory clinic
  alz.org, alzheimers.org.uk, deutsche-alzheimer.de, francealzheimer.org, ceafa.es
  elderly care, neuroscience, mental health, memory techniques, forgetfulness, caregiver support, parkinson

addiction-recovery: Addiction Recovery
  Quitting Smoking, Sobriety, Substance Abuse
  alcoholics anonymous, quit smoking, rehab center, nicotine replacement
  aa.org, kenn-dein-limit.de, tabac-info-service.fr, rauchfrei-info.de, smokefree.gov
  mental health, therapy, health, habit tracking, alcoholism, withdrawal, relapse, gambling addiction

public-health: Public Health
  Epidemiology, Disease Prevention
  pandemic, covid, world health organization, outbreak
  who.int, cdc.gov, rki.de, santepubliquefrance.fr, ecdc.europa.eu
  vaccinations, medicine, health, government services, infection rate, quarantine, health policy, hygiene
`;
