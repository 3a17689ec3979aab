/** What owners change of their account itself. */
import type { Handlers } from "../call/index.ts";
import { storePicture } from "../pictures/index.ts";
import { write } from "../write/index.ts";

export const accountProcedures = {
  account_icon({ file }, call) {
    return write(call, ({ account, database }) => {
      const icon = storePicture(database, file);
      database.run("UPDATE account SET icon = ? WHERE id = ?", icon, account.id);
      return { icon };
    });
  },
} satisfies Partial<Handlers>;
