/**
 * General knowledge for suggestions, independent of the account: topics for folders, and names for new folders based on
 * the words of a bookmark. It is large, so load it with `import()` when it is needed. `category-names.ts` can be
 * imported directly.
 */
import { advancedSecurityAndEngineering } from "./categories/advanced-security-and-engineering.ts";
import { animals } from "./categories/animals.ts";
import { architectureAndHome } from "./categories/architecture-and-home.ts";
import { artAndCrafts } from "./categories/art-and-crafts.ts";
import { artificialIntelligence } from "./categories/artificial-intelligence.ts";
import { beautyAndFashion } from "./categories/beauty-and-fashion.ts";
import { booksAndWriting } from "./categories/books-and-writing.ts";
import { business } from "./categories/business.ts";
import { data } from "./categories/data.ts";
import { design } from "./categories/design.ts";
import { devices } from "./categories/devices.ts";
import { family } from "./categories/family.ts";
import { filmTelevisionAndSound } from "./categories/film-television-and-sound.ts";
import { fitnessAndSport } from "./categories/fitness-and-sport.ts";
import { foodAndDrink } from "./categories/food-and-drink.ts";
import { gamesAndHobbies } from "./categories/games-and-hobbies.ts";
import { gardening } from "./categories/gardening.ts";
import { gettingAround } from "./categories/getting-around.ts";
import { gettingThingsDone } from "./categories/getting-things-done.ts";
import { health } from "./categories/health.ts";
import { learning } from "./categories/learning.ts";
import { marketing } from "./categories/marketing.ts";
import { money } from "./categories/money.ts";
import { onlineTools } from "./categories/online-tools.ts";
import { science } from "./categories/science.ts";
import { society } from "./categories/society.ts";
import { softwareDevelopment } from "./categories/software-development.ts";
import { systemsAndSecurity } from "./categories/systems-and-security.ts";
import { travel } from "./categories/travel.ts";
import { workAndCareer } from "./categories/work-and-career.ts";
import { categoriesFromLines, type FolderCategory } from "./category-lines.ts";

export type { FolderCategory } from "./category-lines.ts";
export { categoryNames } from "./category-names.ts";
export { type FolderWildcardAssociation, folderWildcardAssociations } from "./wildcards.ts";

/** All topics, grouped by subject. Indexes depend on their order. */
export const folderCategoryAssociations: readonly FolderCategory[] = [
  artificialIntelligence,
  softwareDevelopment,
  systemsAndSecurity,
  onlineTools,
  devices,
  advancedSecurityAndEngineering,
  data,
  gettingThingsDone,
  business,
  marketing,
  money,
  workAndCareer,
  design,
  architectureAndHome,
  gardening,
  foodAndDrink,
  health,
  fitnessAndSport,
  beautyAndFashion,
  travel,
  gettingAround,
  family,
  animals,
  learning,
  science,
  society,
  booksAndWriting,
  filmTelevisionAndSound,
  artAndCrafts,
  gamesAndHobbies,
].flatMap(categoriesFromLines);
