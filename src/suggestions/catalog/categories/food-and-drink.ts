/** Food and drink. `category-lines.ts` describes the format. */
export const foodAndDrink = `
recipes: Recipes
  Recipe Collections, Easy Recipes, Recipe Websites
  allrecipes, chefkoch, marmiton, epicurious, serious eats, recetas gratis
  allrecipes.com, chefkoch.de, marmiton.org, cuisineaz.com, recetasgratis.net
  cooking, baking, meal planning, quick dinners, vegetarian recipes, ingredients, servings, preparation time
cooking: Cooking
  Cooking Techniques, Learn to Cook, Home Cooking
  knife skills, sous vide, slow cooker, masterchef, how to cook, cooking school
  seriouseats.com, lecker.de, 750g.com, directoalpaladar.com, essen-und-trinken.de
  recipes, kitchen equipment, spices, meal prep, grilling, frying, braising, chef
baking: Baking
  Home Baking, Baking Recipes, Pastry
  king arthur flour, british bake off, baking powder, cinnamon rolls, puff pastry, pie crust, muffin, croissant
  kingarthurbaking.com, backenmachtgluecklich.de, sallysbakingaddiction.com, einfachbacken.de, pequerecetas.com
  cakes, cookies, bread, desserts, recipes, oven temperature, dough, baking tin
bread: Bread
  Bread Baking, Homemade Bread, Bread Recipes
  baguette, focaccia, ciabatta, bread machine, rye bread, brioche, bread rolls, pretzel
  ploetzblog.de, thefreshloaf.com, brotdoc.com, breadtopia.com, painrisien.com
  sourdough, baking, breakfast, fermentation, cheese, crust and crumb, kneading, whole grain
cakes: Cakes
  Cake Recipes, Cake Decorating, Birthday Cakes
  cheesecake, layer cake, cupcake, carrot cake, fondant, bundt cake, sponge cake, buttercream
  wilton.com, cakecentral.com, sugargeekshow.com
  baking, desserts, cookies, birthday parties, chocolate, frosting, icing, cake tin
cookies: Cookies
  Cookie Recipes, Biscuits, Christmas Cookies
  chocolate chip cookies, gingerbread, shortbread, macaron, sugar cookie, oatmeal cookies, cookie cutter
  cookiesandcups.com, modernhoney.com, leibniz.de
  baking, cakes, christmas, chocolate, desserts, cookie dough, baking sheet, royal icing
desserts: Desserts
  Sweet Dishes, Dessert Recipes, Puddings
  tiramisu, creme brulee, panna cotta, pavlova, mousse au chocolat, apple crumble, trifle
  davidlebovitz.com, dessertfortwo.com, mercotte.fr, postresoriginales.com
  ice cream, cakes, chocolate, baking, recipes, custard, berries and cream, sweet dish
breakfast: Breakfast
  Breakfast Recipes, Brunch, Breakfast Ideas
  pancake, granola, porridge, overnight oats, french toast, smoothie bowl, scrambled eggs, waffle
  quakeroats.com, mymuesli.com, incredibleegg.org, downshiftology.com
  coffee, bread, recipes, meal prep, nutrition, morning meal, cereal, jam and butter
quick-dinners: Quick Dinners
  Weeknight Dinners, Dinner Ideas, 30-Minute Meals
  one pot meal, sheet pan dinner, stir fry, air fryer dinner, easy weeknight
  budgetbytes.com, damndelicious.net, gousto.co.uk
  recipes, meal planning, pasta, salads, cooking, after work, family dinner, few ingredients
soups: Soups
  Soup Recipes, Stews, Broths
  minestrone, gazpacho, pumpkin soup, lentil soup, chowder, bone broth, goulash, tomato soup
  feastingathome.com, campbells.com
  recipes, cooking, vegetarian recipes, salads, bread, ladle, simmering, vegetable stock
salads: Salads
  Salad Recipes, Salad Dressings, Healthy Bowls
  caesar salad, vinaigrette, coleslaw, potato salad, greek salad, quinoa salad, tabbouleh
  loveandlemons.com, cookieandkate.com
  vegetarian recipes, quick dinners, grilling, nutrition, herbs, lettuce, raw vegetables, side dish
pasta: Pasta
  Pasta Recipes, Noodles, Pasta Sauces
  spaghetti, lasagna, lasagne, carbonara, bolognese, gnocchi, ravioli, pesto, barilla
  barilla.com, pastagrannies.com, the-pasta-project.com
  italian food, quick dinners, recipes, cooking, cheese, tomato sauce, al dente, fresh pasta dough
pizza: Pizza
  Pizza Recipes, Pizza Dough, Pizza Ovens
  neapolitan pizza, ooni, pizza stone, calzone, pizzeria, flammkuchen
  ooni.com, pizzamaking.com, gozney.com, dominos.com, pizzanapoletana.org
  italian food, baking, bread, sourdough, food delivery, mozzarella, toppings, crust
vegetarian-recipes: Vegetarian Recipes
  Vegetarian, Vegetarian Cooking, Meatless Meals
  halloumi, veggie burger, eggplant parmesan, stuffed peppers, vegetable curry, ottolenghi
  ottolenghi.co.uk, eat-this.org, 101cookbooks.com, vegetarische-rezepte.com
  vegan recipes, salads, soups, nutrition, recipes, meat-free, lentils and beans, vegetables
vegan-recipes: Vegan Recipes
  Vegan, Vegan Cooking, Plant-Based Food
  tofu, tempeh, seitan, oat milk, vegan cheese, aquafaba, veganuary, nutritional yeast
  minimalistbaker.com, biancazapatka.com, veganuary.com, danzadefogones.com, happycow.net
  vegetarian recipes, nutrition, animal welfare, sustainability, baking, dairy-free, egg substitute, plant protein
gluten-free-recipes: Gluten-Free Recipes
  Gluten-Free, Gluten-Free Baking, Celiac Diet
  celiac disease, gluten free bread, buckwheat flour, schär, xanthan gum, gluten free flour
  schaer.com, glutenfreeonashoestring.com, celiacos.org, dzg-online.de, afdiag.fr
  allergies, baking, bread, diets, recipes, wheat-free, rice flour, intolerance
meal-planning: Meal Planning
  Meal Planners, Weekly Menu, Menu Planning
  weekly meal plan, mealime, meal planner template, plan to eat, paprika recipe app, dinner plan
  mealime.com, plantoeat.com, paprikaapp.com, eatthismuch.com, jow.fr
  meal prep, grocery shopping, budgeting, recipes, diets, shopping list, family meals, weekly plan
meal-prep: Meal Prep
  Batch Cooking, Lunch Boxes, Freezer Meals
  meal prep containers, bento box, packed lunch, prep sunday
  workweeklunch.com, projectmealplan.com, justbento.com
  meal planning, nutrition, fitness, quick dinners, cooking, reheating, portioning, food containers
grilling: Grilling
  Barbecue, BBQ, Smoking Meat
  weber grill, pulled pork, brisket, spare ribs, traeger, charcoal grill, steak, marinade, kamado
  weber.com, traeger.com, amazingribs.com, grillsportverein.de, barbecue-co.com
  cooking, salads, beer, outdoor gear, spices, core temperature, gas grill, sausages
sourdough: Sourdough
  Sourdough Baking, Sourdough Bread, Sourdough Recipes
  sourdough starter, levain, banneton, discard recipes, bulk fermentation, tartine bread
  theperfectloaf.com, sourdough.co.uk, homebaking.at, foodgeek.io
  bread, baking, fermentation, pizza, wild yeast, hydration, scoring, open crumb
fermentation: Fermentation
  Fermented Food, Fermenting, Probiotic Food
  kombucha, sauerkraut, kefir, lacto fermentation, koji, natto, sandor katz, scoby
  wildfermentation.com, culturesforhealth.com, nicrunicuit.com
  canning and preserving, sourdough, home brewing, korean food, nutrition, brine, gut bacteria, fermenting jar
canning-preserving: Canning and Preserving
  Canning, Preserving Food, Jam Making
  mason jar, strawberry jam, chutney, marmalade, pickles recipe, pressure canning, food dehydrator, weck jars
  nchfp.uga.edu, ballmasonjars.com, weck.de, leparfait.com, freshpreserving.com
  fermentation, vegetable garden, recipes, zero waste, foraging, preserves, jelly, sterilizing
italian-food: Italian Food
  Italian Cuisine, Italian Recipes, Italian Cooking
  risotto, osso buco, prosciutto, antipasti, polenta, saltimbocca, marcella hazan
  giallozafferano.it, cucchiaio.it, memoriediangelina.com, eataly.com
  pasta, pizza, wine, cheese, italy travel, trattoria, olive oil, tomatoes and basil
french-food: French Food
  French Cuisine, French Recipes, French Cooking
  ratatouille, coq au vin, quiche, bouillabaisse, cassoulet, julia child, crepe, boeuf bourguignon
  pardonyourfrench.com, franzoesischkochen.de
  cheese, wine, bread, france travel, desserts, bistro, shallots and butter, sauces
spanish-food: Spanish Food
  Spanish Cuisine, Spanish Recipes, Tapas
  paella, spanish tortilla, churros, chorizo, patatas bravas, jamon iberico, sangria, croquetas
  spanishsabores.com, tienda.com
  wine, spain travel, mexican food, soups, cheese, tapas bar, saffron rice, seafood
german-food: German Food
  German Cuisine, German Recipes, German Cooking
  schnitzel, bratwurst, spätzle, sauerbraten, currywurst, rouladen, potato dumplings, leberkäse
  germanfoods.org, quick-german-recipes.com
  beer, bread, germany travel, soups, cakes, sausages, cabbage, hearty dishes
indian-food: Indian Food
  Indian Cuisine, Indian Recipes, Indian Curries
  tikka masala, naan, biryani, samosa, dosa, paneer, garam masala, dal recipe, tandoori
  indianhealthyrecipes.com, vegrecipesofindia.com, hebbarskitchen.com, archanaskitchen.com
  spices, vegetarian recipes, thai food, cooking, bread, curry paste, lentils, basmati rice
chinese-food: Chinese Food
  Chinese Cuisine, Chinese Recipes, Chinese Cooking
  dim sum, dumplings, fried rice, mapo tofu, peking duck, chow mein, hot pot, sichuan, wok
  thewoksoflife.com, omnivorescookbook.com, chinasichuanfood.com, madewithlau.com
  japanese food, korean food, thai food, spices, tea, soy sauce, steamed buns, noodles
japanese-food: Japanese Food
  Japanese Cuisine, Japanese Recipes, Sushi
  ramen, miso soup, tempura, onigiri, sashimi, okonomiyaki, teriyaki, udon, matcha dessert
  justonecookbook.com, japancentre.com, chopstickchronicles.com
  chinese food, korean food, japan travel, tea, soups, sushi rice, seaweed, raw fish
korean-food: Korean Food
  Korean Cuisine, Korean Recipes, Korean Cooking
  kimchi, bibimbap, bulgogi, gochujang, tteokbokki, japchae, korean bbq, maangchi
  maangchi.com, koreanbapsang.com, mykoreankitchen.com
  fermentation, japanese food, chinese food, grilling, spices, side dishes, sesame oil, rice bowl
thai-food: Thai Food
  Thai Cuisine, Thai Recipes, Thai Cooking
  pad thai, green curry, tom yum, papaya salad, massaman, lemongrass, fish sauce
  hot-thai-kitchen.com, thaifoodmaster.com, eatingthaifood.com
  indian food, chinese food, spices, soups, coconut milk, street food, curry paste, jasmine rice
mexican-food: Mexican Food
  Mexican Cuisine, Mexican Recipes, Tex-Mex
  taco, burrito, guacamole, enchilada, quesadilla, tamales, salsa verde, mole poblano, fajita
  mexicoinmykitchen.com, patijinich.com, rickbayless.com, kiwilimon.com
  spanish food, spices, grilling, cocktails, corn tortillas, black beans, avocado, chili peppers
middle-eastern-food: Middle Eastern Food
  Middle Eastern Cuisine, Levantine Cuisine, Turkish Food
  hummus, falafel, shakshuka, baba ganoush, kebab, baklava, tahini, couscous, lahmacun
  themediterraneandish.com, feelgoodfoodie.net, ozlemsturkishtable.com, persianmama.com
  vegetarian recipes, spices, salads, bread, indian food, mezze, flatbread, chickpeas
cheese: Cheese
  Cheese Types, Cheese Making, Cheese Boards
  camembert, gouda, cheddar, fondue, raclette, rennet, blue cheese, manchego, comte cheese
  cheese.com, cheesemaking.com, culturecheesemag.com, androuet.com, schweizerkaese.ch
  wine, french food, bread, fermentation, italian food, curd, aging cellar, dairy
chocolate: Chocolate
  Chocolate Bars, Chocolate Making, Chocolatiers
  cocoa bean, truffles recipe, lindt, valrhona, ganache, bean to bar, hot chocolate, tempering chocolate
  lindt.com, valrhona.com, ritter-sport.com, chocolatealchemy.com, valor.es
  desserts, cakes, cookies, coffee, gift ideas, dark and milk, cocoa butter, pralines
ice-cream: Ice Cream
  Gelato, Frozen Desserts, Sorbet
  ice cream maker, gelato recipe, frozen yogurt, popsicle, ben and jerrys, sundae, ninja creami
  benjerry.com, icecreamscience.com, haagen-dazs.com, dreamscoops.com
  desserts, chocolate, kitchen equipment, recipes, italian food, scoops, waffle cone, churning
coffee: Coffee
  Coffee Brewing, Espresso, Coffee Beans
  aeropress, french press, latte art, cappuccino, barista, cold brew, nespresso, coffee grinder, v60
  coffeegeek.com, jameshoffmann.co.uk, kaffee-netz.de, home-barista.com, nespresso.com
  tea, breakfast, kitchen equipment, chocolate, restaurants, roasting, portafilter, milk foam
tea: Tea
  Tea Varieties, Tea Ceremony, Herbal Tea
  matcha, oolong, earl grey, chai latte, sencha, rooibos, teapot, loose leaf
  teatra.de, mariagefreres.com, twinings.co.uk, teasenz.com, palaisdesthes.com
  coffee, herbs, japanese food, breakfast, chinese food, green tea, black tea, steeping time
wine: Wine
  Wine Regions, Wine Tasting, Wineries
  riesling, pinot noir, vivino, sommelier, bordeaux wine, vineyard, merlot, rioja, champagne
  vivino.com, wine-searcher.com, winefolly.com, larvf.com, bodeboca.com
  cheese, french food, restaurants, cocktails, italian food, grape varieties, vintage, wine cellar
beer: Beer
  Craft Beer, Breweries, Beer Tasting
  untappd, pale ale, pilsner, lager beer, stout beer, oktoberfest, weissbier, ratebeer
  untappd.com, ratebeer.com, beeradvocate.com, brauer-bund.de
  home brewing, german food, grilling, restaurants, wine, hops and malt, draft beer, beer styles
cocktails: Cocktails
  Cocktail Recipes, Mixed Drinks, Home Bar
  mojito, negroni, margarita, gin tonic, bartender, aperol spritz, whiskey sour, mocktail, martini
  diffordsguide.com, liquor.com, imbibemagazine.com, mixology.eu, 1001cocktails.com
  wine, beer, party planning, mexican food, restaurants, shaker, bitters, rum and gin
home-brewing: Home Brewing
  Homebrewing, Brewing Beer, Winemaking
  homebrew beer, brewfather, mead recipe, beer kit, all grain brewing, cider making
  brewfather.app, homebrewersassociation.org, hobbybrauer.de, brouwland.com, brewersfriend.com
  beer, fermentation, wine, diy projects, brewing yeast, wort, bottling, hops
restaurants: Restaurants
  Dining Out, Places to Eat, Restaurant Reviews
  michelin guide, opentable, thefork, table reservation, tripadvisor restaurants, lafourchette, best restaurants
  guide.michelin.com, opentable.com, thefork.com, quandoo.de, yelp.com
  food delivery, wine, city breaks, coffee, cooking, tasting menu, table booking, tipping
food-delivery: Food Delivery
  Takeout Food, Food Delivery Apps, Meal Kits
  lieferando, ubereats, doordash, deliveroo, hellofresh, glovo, just eat, grubhub
  ubereats.com, lieferando.de, doordash.com, deliveroo.fr, glovoapp.com
  restaurants, pizza, grocery shopping, quick dinners, coupons and deals, order online, courier, takeout
grocery-shopping: Grocery Shopping
  Groceries, Supermarkets, Shopping Lists
  aldi, lidl, rewe, carrefour, mercadona, walmart grocery, instacart, edeka
  aldi.com, lidl.de, rewe.de, carrefour.fr, mercadona.es
  meal planning, food delivery, saving money, coupons and deals, zero waste, weekly offers, organic food, farmers market
kitchen-equipment: Kitchen Equipment
  Cookware, Kitchen Gadgets, Kitchen Utensils
  thermomix, le creuset, cast iron skillet, air fryer, chef knife, instant pot, kitchenaid, blender smoothie
  lecreuset.com, kitchenaid.com, vorwerk.com, wmf.com, zwilling.com
  home appliances, cooking, kitchen design, baking, coffee, pots and pans, cutting board, food processor
spices: Spices
  Spice Blends, Seasonings, Condiments
  curry powder, hot sauce, smoked paprika, spice grinder, saffron threads, ground turmeric
  thespicehouse.com, ankerkraut.de, ostmann.de, epices-roellinger.com, penzeys.com
  herbs, indian food, cooking, middle eastern food, grilling, pepper and salt, spice rack, mortar and pestle
`;
