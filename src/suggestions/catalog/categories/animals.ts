/** Animals. `category-lines.ts` describes the format. */
export const animals = `
pets: Pets
  Pet Owners, Pet Care, Domestic Animals
  pet, fressnapf, petsmart, chewy pet supplies, hamster, guinea pig
  fressnapf.de, petsmart.com, zooplus.com, wamiz.com, tiendanimal.es
  dogs, cats, pet food, veterinary care, animal welfare, pet sitter, small animals, pet insurance

dogs: Dogs
  Puppies, Dog Breeds, Dog Owners
  dog, labrador, german shepherd, dachshund, golden retriever
  akc.org, thekennelclub.org.uk, dogforum.de, chien.com, vdh.de
  dog training, pets, pet food, veterinary care, leash, poodle, kennel, dog walking

dog-training: Dog Training
  Puppy Training, Dog Schools, Dog Behavior
  clicker training, leash training, agility course, dog whisperer
  clickertraining.com, hundeschule.de, dogstrust.org.uk, martinruetter.com, esprit-dog.com
  dogs, pets, animal welfare, recall command, housebreaking, barking, separation anxiety, treats

cats: Cats
  Kittens, Cat Breeds, Felines
  cat, maine coon, cat litter, siamese, scratching post
  icatcare.org, katzen-forum.net, catster.com, chat-mania.com, zoosanmarcos.com
  pets, pet food, veterinary care, animal welfare, meow, tabby, catnip, litter box

horses: Horses
  Ponies, Horse Breeds, Horse Care
  stallion, arabian horse, icelandic horse, hoof care
  thehorse.com, ehorses.de, cavallo.de, equirodi.com, chevalmag.com
  horse riding, pets, veterinary care, keeping chickens, mare, foal, paddock, farrier

birds: Birds
  Parrots and Budgies, Bird Species, Cage Birds
  cockatiel, canary bird, owl, macaw
  allaboutbirds.org, oiseaux.net, vogelforen.de, lafeber.com, beautyofbirds.com
  birdwatching, pets, zoology, wildlife, aviary, feather, nesting, songbird

birdwatching: Birdwatching
  Birding, Ornithology, Bird Feeders
  ebird, merlin bird id, binoculars, bird song
  ebird.org, rspb.org.uk, nabu.de, lpo.fr, seo.org
  birds, wildlife, national parks, photography, spotting scope, nest box, bird migration, field guide

aquariums: Aquariums
  Fish Tanks, Fishkeeping, Ornamental Fish
  aquascaping, betta fish, guppy, reef tank
  aquascapingworld.com, reef2reef.com, einrichtungsbeispiele.de, aqua-portail.com, drta-archiv.de
  pets, diving, oceans, pet food, freshwater shrimp, aquarium plants, water filter, goldfish

reptiles: Reptiles
  Terrariums, Snakes and Lizards, Amphibians
  bearded dragon, leopard gecko, ball python, tortoise
  reptifiles.com, reptilesmagazine.com, dghtserver.de, reptic.fr, morphmarket.com
  pets, zoology, veterinary care, insects, chameleon, turtle, frog, heat lamp

rabbits: Rabbits
  Bunnies, Pet Rabbits, Small Pets
  bunny care, rabbit hutch, dwarf rabbit, lop eared
  rabbit.org, kaninchenwiese.de, rabbitwelfare.co.uk, margueritecie.com
  pets, pet food, veterinary care, animal welfare, hay feeder, outdoor enclosure, burrow

pet-food: Pet Food
  Dog Food, Cat Food, Raw Feeding
  royal canin, purina, barf diet, kibble
  royalcanin.com, purina.com, dogfoodadvisor.com, barfers-wellfood.de, croquetteland.com
  dogs, cats, pets, veterinary care, wet food, dog treats, feeding guide, food bowl

veterinary-care: Veterinary Care
  Vets, Animal Clinics, Pet Health
  vet, veterinarian, spaying, worming tablets, tick removal, animal hospital
  avma.org, vcahospitals.com, tierarzt.org, bundestieraerztekammer.de, portalveterinaria.com
  pets, dogs, cats, horses, pet insurance, vaccinated puppy, flea treatment, neutering

wildlife: Wildlife
  Wild Animals, Nature Conservation, Wildlife Safaris
  wwf, elephant, david attenborough, endangered species
  worldwildlife.org, wwf.de, awf.org, salamandre.org, deutschewildtierstiftung.de
  zoology, national parks, ecology, animal welfare, birdwatching, wolf, hedgehog, rewilding, poaching

insects: Insects
  Bugs and Beetles, Butterflies, Entomology
  beetle, ladybug, ant colony
  insektenbox.de, bugguide.net, insecte.org, buglife.org.uk, antwiki.org
  beekeeping, pest control, zoology, ecology, caterpillar, dragonfly, pollinator, insect hotel

animal-welfare: Animal Welfare
  Animal Rights, Animal Shelters, Animal Protection
  peta, rspca, factory farming, rescue dog
  peta.org, tierschutzbund.de, la-spa.fr, rspca.org.uk, aspca.org
  pets, dogs, cats, wildlife, vegan recipes, adopt a dog, animal testing, stray animals
`;
