/** Science. `category-lines.ts` describes the format. */
export const science = `
science: Science
  Natural Sciences, Popular Science, Scientists
  scientific method, scientific american, spektrum der wissenschaft
  nature.com, scientificamerican.com, spektrum.de, pourlascience.fr, investigacionyciencia.es
  physics, chemistry, biology, science news, astronomy, discovery, laboratory, nobel prize, hypothesis

science-news: Science News
  New Discoveries, Research News
  new scientist, sciencedaily, phys org, quanta magazine
  newscientist.com, sciencedaily.com, phys.org, wissenschaft.de, agenciasinc.es
  science, news, space exploration, research papers, breakthrough, new study, researchers found, futurity

physics: Physics
  Physicists, Particle Physics, Theoretical Physics
  cern, einstein, thermodynamics, quantum mechanics, higgs boson
  home.cern, physicsworld.com, aps.org, leifiphysik.de, hyperphysics.phy-astr.gsu.edu
  mathematics, astronomy, quantum computing, chemistry, relativity, gravity, electromagnetism, string theory

chemistry: Chemistry
  Chemists, Organic Chemistry, Chemical Elements
  periodic table, chemical reaction, molecule, stoichiometry
  acs.org, chemistryworld.com, chemie.de, ptable.com, rsc.org
  biology, physics, materials science, science experiments, acid, catalyst, electron shell, biochemistry

biology: Biology
  Life Sciences, Cell Biology, Microbiology
  photosynthesis, mitochondria, bacteria, cell division, microscope slide
  biologyonline.com, ibiology.org, biologie-seite.de, svt-biologie.fr, aibs.org
  genetics, botany, zoology, evolution, organism, enzyme, metabolism, protein folding

genetics: Genetics
  Genomics, DNA, Heredity
  crispr, genome, chromosome, 23andme, gene editing
  yourgenome.org, genome.gov, learn.genetics.utah.edu, ensembl.org, 23andme.com
  biology, evolution, biotechnology, genealogy, mutation, dna sequencing, epigenetics, hereditary disease

neuroscience: Neuroscience
  Brain Research, Neurology, Neurobiology
  neuron, dopamine, neuroplasticity, hippocampus, brain scan
  brainfacts.org, neurosciencenews.com, dasgehirn.info, lecerveau.mcgill.ca, sfn.org
  psychology, biology, dementia, memory techniques, brain, synapse, cortex, nervous system

mathematics: Mathematics
  Maths, Algebra and Geometry, Calculus
  geogebra, wolfram alpha, trigonometry, linear algebra, theorem
  geogebra.org, wolframalpha.com, mathworld.wolfram.com, serlo.org, bibmath.net
  statistics, physics, algorithms, calculators, equation, fraction, prime number, integral, proof

astronomy: Astronomy
  Astrophysics, Stars and Planets, Cosmology
  galaxy cluster, black hole, dark matter, exoplanet, hubble, james webb telescope
  astronomy.com, skyandtelescope.org, eso.org, astronomie.de, cieletespace.fr
  stargazing, space exploration, physics, science, supernova, nebula, solar system, big bang, comet

space-exploration: Space Exploration
  Spaceflight, Rocket Launches, Space Missions
  nasa, spacex, mars rover, international space station, astronaut
  nasa.gov, esa.int, spacex.com, space.com, raumfahrer.net
  astronomy, aerospace engineering, science news, robotics, moon landing, satellite, starship

stargazing: Stargazing
  Amateur Astronomy, Telescopes, Night Sky
  stellarium, meteor shower, constellation, northern lights, telescope eyepiece
  stellarium.org, heavens-above.com, darksky.org, stelvision.com
  astronomy, landscape photography, weather, hiking, lunar eclipse, milky way, star chart, planetarium

geology: Geology
  Rocks and Minerals, Earth Science, Volcanoes
  earthquake, volcano, plate tectonics, fossils, mineral collection
  usgs.gov, mindat.org, geology.com, volcanodiscovery.com, mineralienatlas.de
  geography, dinosaurs, archaeology, oceans, sediment, magma, crystal, seismograph, granite

geography: Geography
  Countries and Capitals, World Maps, Atlases
  geoguessr, world atlas, map quiz
  worldatlas.com, geoguessr.com, diercke.de, seterra.com
  geology, geographic data, maps and navigation, urban planning, continent, population density, latitude, longitude, border

oceans: Oceans
  Marine Biology, Seas, Oceanography
  deep sea, humpback whale, marine life, ocean current
  oceanconservancy.org, marinebio.org, oceanservice.noaa.gov, ifremer.fr, deutsche-meeresstiftung.de
  ecology, diving, climate change, zoology, ships and boats, plankton, ocean floor, tide table, plastic pollution

meteorology: Meteorology
  Atmospheric Science, Weather Science, Storm Chasing
  hurricane, tornado, weather balloon, jet stream, cumulonimbus
  ametsoc.org, dwd.de, wetterzentrale.de, keraunos.org, aemet.es
  weather, climate change, geography, physics, low pressure, cold front, thunderstorm, radar loop

climate-change: Climate Change
  Global Warming, Climate Crisis, Climate Science
  ipcc, carbon footprint, greenhouse gas, greta thunberg, net zero
  ipcc.ch, climate.nasa.gov, klimareporter.de, bonpote.com, carbonbrief.org
  renewable energy, sustainability, ecology, meteorology, co2 emissions, sea level rise, paris agreement, carbon tax

ecology: Ecology
  Ecosystems, Biodiversity, Environmental Science
  biodiversity loss, habitat restoration, invasive species, greenpeace
  iucn.org, greenpeace.org, bund.net, reporterre.net, ecologistasenaccion.org
  climate change, wildlife, botany, sustainability, food chain, rainforest, wetland, conservation

botany: Botany
  Plant Science, Plant Taxonomy, Plant Biology
  plantnet, herbarium, kew gardens, orchid species, chlorophyll
  kew.org, identify.plantnet.org, floraweb.de, tela-botanica.org, anthos.es
  wild plants, biology, gardening, trees and shrubs, ecology, pollination, seed dispersal, moss, fern, taxonomy

zoology: Zoology
  Animal Science, Mammals, Zoos
  primate, zookeeper, animal kingdom, zoo berlin
  animaldiversity.org, zsl.org, zoo-berlin.de, dzg-ev.de, mnhn.fr
  wildlife, biology, insects, evolution, vertebrate, predator, herbivore, hibernation

evolution: Evolution
  Natural Selection, Darwinism, Human Origins
  charles darwin, homo sapiens, common ancestor, neanderthal
  evolution.berkeley.edu, talkorigins.org, humanorigins.si.edu, evolution-mensch.de, hominides.com
  genetics, biology, dinosaurs, anthropology, adaptation, speciation, tree of life, fossil record

dinosaurs: Dinosaurs
  Paleontology, Prehistoric Animals, Fossils
  tyrannosaurus, triceratops, velociraptor, jurassic park
  dinodatabase.com, paleontologyworld.com, prehistoric-wildlife.com, dinosaurier-park.de, dinosoria.com
  evolution, geology, zoology, museums, fossil dig, cretaceous, extinction, mammoth

archaeology: Archaeology
  Excavations, Ancient Ruins, Archaeologists
  excavation site, pompeii, metal detecting, tutankhamun
  archaeology.org, archaeologie-online.de, inrap.fr, world-archaeology.com, terraeantiqvae.com
  ancient history, anthropology, museums, history, artifact, carbon dating, burial mound, pottery shard

anthropology: Anthropology
  Ethnology, Human Cultures, Ethnography
  ethnographic, margaret mead, indigenous peoples, cultural anthropologist
  sapiens.org, americananthro.org, ethnologie.de, journals.openedition.org, antropologia.cat
  sociology, archaeology, evolution, linguistics, ritual, kinship, tribe, fieldwork

linguistics: Linguistics
  Language Science, Etymology, Phonetics
  etymology dictionary, noam chomsky, phonology, syntax tree, dialect map
  linguisticsociety.org, etymonline.com, ethnologue.com, atlas-alltagssprache.de, cnrtl.fr
  grammar, language learning, anthropology, dictionaries, translation, morpheme, semantics, vowel, dead languages

psychology: Psychology
  Human Behavior, Psychologists, Personality
  myers briggs, carl jung, freud, personality test, milgram experiment
  psychologytoday.com, apa.org, psychologie-heute.de, simplypsychology.org, psicologiaymente.com
  therapy, mental health, neuroscience, sociology, motivation, emotion, behavior, introvert, self esteem

sociology: Sociology
  Social Science, Social Theory, Society Studies
  max weber, bourdieu, social class, social inequality
  asanet.org, soziologie.de, thesociologicalreview.org, liens-socio.org, pewresearch.org
  anthropology, psychology, politics, statistics, social norms, demographics, generation gap, subculture

electronics: Electronics
  Electronic Circuits, Soldering, Electronic Components
  arduino, soldering iron, oscilloscope, breadboard, resistor
  arduino.cc, adafruit.com, mikrocontroller.net, sparkfun.com, allaboutcircuits.com
  electrical engineering, raspberry pi, embedded systems, robotics, circuit board, capacitor, transistor, multimeter

electrical-engineering: Electrical Engineering
  Power Engineering, Electric Machines, Circuit Theory
  power transformer, ieee, power grid, three phase, electric motor
  ieee.org, vde.com, electrical4u.com, eepower.com, electrical-engineering-portal.com
  electronics, mechanical engineering, renewable energy, electrical work, high voltage, alternating current, substation, control theory

mechanical-engineering: Mechanical Engineering
  Machine Design, Machinery, Applied Mechanics
  gearbox design, ball bearing, finite element analysis, fluid dynamics
  asme.org, engineeringtoolbox.com, maschinenbau-wissen.de, vdi.de, engineering.com
  cad, manufacturing, materials science, robotics, torque, hydraulics, turbine, tolerances, mechanism

civil-engineering: Civil Engineering
  Bridges and Tunnels, Structural Engineering, Construction Engineering
  suspension bridge, reinforced concrete, structural analysis, dam construction
  asce.org, structurae.net, ice.org.uk, bauingenieur24.de, theconstructor.org
  architecture, urban planning, house building, geology, load bearing, surveying, foundation, tunnel boring, steel beam

aerospace-engineering: Aerospace Engineering
  Aeronautics, Aircraft Design, Rocket Science
  wind tunnel, jet engine, aerodynamics, rocket engine, aerofoil
  aiaa.org, dlr.de, aerospaceengineeringblog.com, onera.fr, grc.nasa.gov
  aviation, space exploration, mechanical engineering, drones, thrust, lift and drag, propulsion, airframe

materials-science: Materials Science
  Nanotechnology, Metallurgy, Polymers
  graphene, carbon fiber, nanoparticle, superconductor, titanium alloy
  matweb.com, mrs.org, dgm.de, materialstoday.com, azom.com
  chemistry, physics, mechanical engineering, 3d printing, corrosion, ceramics, composite material, tensile strength

robotics: Robotics
  Robots, Humanoid Robots, Industrial Robots
  boston dynamics, robot operating system, robot arm, servo motor, roboter
  ros.org, bostondynamics.com, spectrum.ieee.org, roboter-forum.com, therobotreport.com
  artificial intelligence, electronics, embedded systems, drones, actuator, automation robot, gripper, lidar

biotechnology: Biotechnology
  Biotech, Genetic Engineering, Bioengineering
  bioreactor, synthetic biology, monoclonal antibody, biontech, cell culture
  biotechniques.com, genengnews.com, biotechnologie.de, fiercebiotech.com, asebio.com
  genetics, biology, medicine, chemistry, gmo, fermenter, stem cell, vaccine development, lab grown meat

nuclear-energy: Nuclear Energy
  Nuclear Power, Nuclear Fusion, Atomic Energy
  nuclear reactor, fusion reactor, uranium, chernobyl, fukushima
  iaea.org, world-nuclear.org, iter.org, base.bund.de, sfen.org
  renewable energy, physics, electrical engineering, climate change, fission, radioactive waste, radiation, tokamak

renewable-energy: Renewable Energy
  Wind Power, Green Energy, Hydropower
  wind turbine, offshore wind, energiewende, hydrogen fuel cell, geothermal
  irena.org, cleantechnica.com, erneuerbareenergien.de, connaissancedesenergies.org, energias-renovables.com
  solar power, energy saving, climate change, electric cars, biogas, wind farm, energy storage, tidal power

science-experiments: Science Experiments
  Home Experiments, Kids' Science, Science Fair Projects
  baking soda volcano, science fair, chemistry set, science kit, egg drop
  sciencebuddies.org, stevespanglerscience.com, stiftung-kinder-forschen.de, wikidebrouillard.org, exploratorium.edu
  kids' activities, chemistry, physics, teaching materials, crystal growing, slime recipe, static electricity, magnet
`;
