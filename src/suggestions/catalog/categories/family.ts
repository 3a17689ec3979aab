/** Family. `category-lines.ts` describes the format. */
export const family = `
parenting: Parenting
  Raising Children, Mothers and Fathers, Family Life
  parenting tips, mumsnet, montessori, tantrum
  parents.com, eltern.de, mumsnet.com, naitreetgrandir.com, serpadres.es
  babies, teenagers, childcare, kids' activities, screen time, toddler, discipline, single parent, siblings

babies: Babies
  Infants, Newborn Care
  breastfeeding, diapers, newborn, pampers, stroller
  pampers.com, babyforum.de, babycentre.co.uk, llli.org, mibebeyyo.com
  parenting, pregnancy, baby names, sleep, toys, teething, baby food, pacifier, crib

baby-names: Baby Names
  First Names, Name Meanings
  popular first names, girl names, boy names
  behindthename.com, nameberry.com, vorname.com, prenoms.com, todopapas.com
  pregnancy, babies, genealogy, parenting, middle name, name generator, unisex names

teenagers: Teenagers
  Teens, Adolescence, Puberty
  teen parenting, peer pressure, youth club, growth spurt
  kidshealth.org, yourteenmag.com, jugendschutz.net, filsantejeunes.com, bravo.de
  parenting, screen time, schools, mental health, adolescent, pocket money, first love, curfew

childcare: Childcare
  Babysitting, Daycare, Nannies
  babysitter, day care center, childminder
  care.com, betreut.de, sitly.com, aupairworld.com, yoopies.fr
  kindergarten, parenting, babies, kids' activities, after school care, childcare costs, parental leave

kindergarten: Kindergarten
  Preschool, Nursery School, Early Childhood Education
  preschooler, froebel, circle time, preschool crafts
  naeyc.org, kita.de, kindergartenpaedagogik.de, teachingmama.org, assmat.com
  childcare, schools, kids' activities, toys, educator, finger play, fine motor skills, school readiness

toys: Toys
  Dolls and Plush Toys, Toy Shops, Kids' Toys
  playmobil, barbie, hot wheels, steiff
  playmobil.com, mytoys.de, smythstoys.com, king-jouet.com, juguettos.com
  lego, board games, gift ideas, babies, wooden toys, teddy bear, action figure, dollhouse

kids-activities: Kids' Activities
  Things to Do With Kids, Children's Crafts, Coloring Pages
  coloring pages for kids, rainy day activities, toddler activities, scavenger hunt
  kinderspiele-welt.de, kidspot.com.au, teteamodeler.com, supercoloring.com, pequeocio.com
  parenting, toys, theme parks, science experiments, paper crafts, playground, face painting, summer camp

childrens-books: Children's Books
  Kids' Books, Picture Books, Bedtime Stories
  gruffalo, dr. seuss books, roald dahl, fairy tales
  booktrust.org.uk, kinderbuch-couch.de, ecoledesloisirs.fr, antolin.westermann.de, storylineonline.net
  books, parenting, libraries, reading lists, read aloud, young adult novel, early reader, nursery rhyme

screen-time: Screen Time
  Media Education, Parental Controls, Kids Online
  google family link, common sense media, phone addiction
  commonsensemedia.org, klicksafe.de, schau-hin.info, internetmatters.org, is4k.es
  parenting, teenagers, online privacy, mobile games, social networks, cyberbullying, app limits, age rating

homeschooling: Homeschooling
  Home Education, Learning at Home, Unschooling
  homeschool, unschooling methods, charlotte mason, home education curriculum
  hslda.org, time4learning.com, thehomeschoolmom.com, instructionenfamille.org
  lesson plans, teaching materials, schools, parenting, online courses, homeschool schedule, curriculum

family-law: Family Law
  Custody, Child Support, Adoption Law
  child custody, alimony, prenuptial agreement, guardianship
  scheidung.org, familylawweek.co.uk, womenslaw.org, justice.fr
  divorce, adoption, legal advice, inheritance and wills, family court, visitation rights, custody agreement, youth welfare

adoption: Adoption
  Foster Care, Adopting a Child
  adoptive parents, foster child, adoption agency, foster family
  adoptuskids.org, pfad-bv.de, agence-adoption.fr, adoptionuk.org
  parenting, family law, fertility, childcare, home study, birth parents, open adoption

relationships: Relationships
  Couple Life, Love and Partnership, Marriage
  love languages, attachment style, marriage advice, long distance relationship
  gottman.com, 5lovelanguages.com, beziehungsweise-magazin.de, loveisrespect.org
  dating, weddings, therapy, divorce, jealousy, trust issues, date night, girlfriend, boyfriend

dating: Dating
  Online Dating, Meeting Singles, Dating Apps
  tinder, parship, okcupid, first date
  tinder.com, parship.de, okcupid.com, meetic.fr, bumble.com
  relationships, online privacy, sexual health, restaurants, dating profile, matchmaking, flirting, speed dating

weddings: Weddings
  Getting Married, Wedding Planning, Brides
  wedding dress, bridesmaid, wedding venue, honeymoon
  theknot.com, weddyplace.com, mariages.net, bodas.net, zankyou.com
  party planning, relationships, jewelry, flowers, invitation cards, groom, wedding photographer, bachelorette party

divorce: Divorce
  Separating Couples, Ending a Marriage
  divorce lawyer, separation agreement, divorce papers
  divorcemag.com, divorce.fr, wevorce.com, scheidung-online.de, divorcenet.com
  family law, relationships, legal advice, parenting, custody, division of assets, mediation, maintenance payments

genealogy: Genealogy
  Family History, Ancestry, Family Tree
  ancestry dna, familysearch, myheritage, gedcom
  ancestry.com, familysearch.org, geneanet.org, myheritage.com, compgen.de
  history, genetics, digital archives, baby names, ancestor, parish register, census records, surname origin

birthday-parties: Birthday Parties
  Kids' Birthday, Birthday Ideas
  birthday games, birthday invitation, treasure hunt
  kindergeburtstag.events, punchbowl.com, partypieces.co.uk, anniversaire-enfant.com
  party planning, gift ideas, cakes, kids' activities, balloons, party bags, milestone birthday, themed party

gift-ideas: Gift Ideas
  Presents and Gifts, Gift Guides, Wish Lists
  gift, gifts for her, secret santa, stocking stuffers
  uncommongoods.com, geschenkidee.de, notonthehighstreet.com, giftster.com, regalador.com
  christmas, birthday parties, online shopping, weddings, gift card, personalized gift, gift wrapping, housewarming

party-planning: Party Planning
  Hosting a Party, Party Supplies
  party decorations, party games, guest list, bouncy castle
  partycity.com, evite.com, partydeko.de, vegaooparty.com, fiestafacil.com
  birthday parties, cocktails, weddings, halloween, finger food, rsvp, garden party, new year's eve

christmas: Christmas
  Advent Season, Xmas, Festive Season
  santa claus, advent calendar, christmas tree, mulled wine
  whychristmas.com, weihnachtsmarkt-deutschland.de, noel.org, noradsanta.org, weihnachten.me
  gift ideas, cookies, party planning, christianity, ornaments, carols, gingerbread, nativity scene

easter: Easter
  Easter Eggs, Spring Holidays
  easter bunny, easter egg hunt, good friday, easter basket
  whyeaster.com, ostern.de, paques.fr
  christianity, kids' activities, chocolate, paper crafts, lent, spring decoration, easter brunch, lamb

halloween: Halloween
  Pumpkin Carving, Trick or Treat
  haunted house, trick or treating, jack o'lantern, zombie costume
  halloween.de, pumpkinpile.com, spirithalloween.com, halloweenforum.com
  costumes and cosplay, horror movies, party planning, makeup, spooky, witch, skeleton, candy

funerals: Funerals
  Burials, Grief and Mourning, Cremation
  obituary, cremation urn, eulogy, bereavement
  bestattungen.de, cruse.org.uk, legacy.com, dansnoscoeurs.fr, trauer.de
  inheritance and wills, elderly care, religion, therapy, grieving, cemetery, condolence, gravestone
`;
